// Sums of products in twice the working precision.
#pragma once

#include <cmath>
#include <cstddef>

#include "xel/types.h"

namespace xel {

// A sum carried as an unevaluated pair of doubles. The order of its operations is fixed, so that every caller gets the
// same bits.
class PairSum {
public:
    explicit PairSum(double high, double low = 0.0) : high_(high + low), low_((high - high_) + low) {}

    void add_product(double x, double y)
    {
        const double product = x * y, error = rounding_error(x, y, product);
        const double sum = product + high_;
        // The rounding error of the sum, then the low parts of both terms, that of the larger term last.
        const double lost = std::fabs(high_) < std::fabs(product) ? (((product - sum) + high_) + low_) + error
                                                                  : (((high_ - sum) + product) + error) + low_;
        high_ = sum + lost;
        low_ = (sum - high_) + lost;
    }
    void add_products(Integer n, const double x[], std::ptrdiff_t x_step, const double y[], std::ptrdiff_t y_step)
    {
        for (std::ptrdiff_t i = 0; i < n; ++i) add_product(x[i * x_step], y[i * y_step]);
    }

    double value() const { return high_ + low_; }
    double remainder() const { return (high_ - value()) + low_; }

private:
    struct Halves {
        double high, low;
    };
    // Two halves whose products with other halves are exact.
    static Halves split(double x)
    {
        const double p = x * (0x1p27 + 1.0), high = (x - p) + p;
        return {high, x - high};
    }
    static double rounding_error(double x, double y, double product)
    {
        constexpr double splittable = 0x1p996;
        if (!(std::fabs(x) <= splittable && std::fabs(y) <= splittable)) [[unlikely]] {
            const double x_scale = std::fabs(x) > splittable ? 0x1p-28 : 1.0;
            const double y_scale = std::fabs(y) > splittable ? 0x1p-28 : 1.0;
            return error_of_halves(split(x * x_scale), split(y * y_scale), product * x_scale * y_scale) / x_scale /
                   y_scale;
        }
        return error_of_halves(split(x), split(y), product);
    }
    static double error_of_halves(Halves x, Halves y, double product)
    {
        return (((x.high * y.high - product) + x.high * y.low) + x.low * y.high) + x.low * y.low;
    }

    double high_, low_;
};

}  // namespace xel
