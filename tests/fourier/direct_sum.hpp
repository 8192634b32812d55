// Transforms by their definition, in higher precision, and how far a result is from them.
#pragma once

#include <cmath>
#include <complex>
#include <cstddef>
#include <cstdint>
#include <numbers>
#include <random>
#include <vector>

#include "xel/types.h"

namespace xel::test {

using Row = std::vector<double>;

inline Row random_row(std::size_t length, unsigned seed = 1)
{
    std::mt19937 generator(seed);
    std::uniform_real_distribution<double> uniform(-1.0, 1.0);
    Row row(length);
    for (double& value : row) value = uniform(generator);
    return row;
}

using Element = std::complex<long double>;

// e^(pi i numerator / denominator), reduced before it is rounded.
inline Element turn(std::int64_t numerator, std::int64_t denominator)
{
    const std::int64_t reduced = numerator % (2 * denominator);
    return std::polar(1.0L, std::numbers::pi_v<long double> * reduced / denominator);
}

// Element k of the transform of x + iy. Its roots of unity are products that start afresh before they lose accuracy.
inline Element transform_element(const double* x, const double* y, std::int64_t n, std::int64_t k)
{
    Element sum, root;
    const Element step = turn(-2 * k, n);
    for (std::int64_t j = 0; j < n; ++j) {
        root = j % 64 == 0 ? turn(-2 * (j * k % n), n) : root * step;
        sum += Element(x[j], y[j]) * root;
    }
    return sum / std::sqrt(static_cast<long double>(n));
}

// Collects errors; size() is their root mean square against that of the true values, in units of rounding.
class Distance {
public:
    void add(double value, long double truth)
    {
        error_ += (value - truth) * (value - truth);
        norm_ += truth * truth;
    }
    double size() const { return static_cast<double>(std::sqrt(error_ / norm_) / 0x1p-53L); }

private:
    long double error_ = 0, norm_ = 0;
};

// A few units times log n, whatever the length.
inline double tolerance(std::int64_t n) { return 1.0 + std::log2(static_cast<double>(n)); }

}  // namespace xel::test
