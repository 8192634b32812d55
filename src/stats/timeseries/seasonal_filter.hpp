// What a seasonal model leaves unexplained of a series, exactly from its first value on, and how that depends on the
// model's coefficients.
#pragma once

#include <cstddef>

#include "xel/g13.h"

namespace xel::stats {

inline std::ptrdiff_t differenced_span(const Xel_ArimaOrders& o) { return o.d + std::ptrdiff_t{o.s} * o.bigd; }
inline std::ptrdiff_t autoregressive_span(const Xel_ArimaOrders& o) { return o.p + std::ptrdiff_t{o.s} * o.bigp; }
inline std::ptrdiff_t moving_average_span(const Xel_ArimaOrders& o) { return o.q + std::ptrdiff_t{o.s} * o.bigq; }
inline std::ptrdiff_t coefficient_count(const Xel_ArimaOrders& o)
{
    return std::ptrdiff_t{o.p} + o.q + o.bigp + o.bigq;
}

// 1 - c_1 B^step - ... - c_order B^(order step), B the step back in time, for series that are 0 before they begin.
struct Polynomial {
    const double* c;
    std::ptrdiff_t order, step;

    std::ptrdiff_t span() const { return order * step; }
    void multiply(std::ptrdiff_t n, double x[]) const;  // x := the polynomial times x
    void divide(std::ptrdiff_t n, double x[]) const;    // x := x through the polynomial
    // The same as multiply, with the coefficients in reverse: B^span - c_1 B^(span - step) - ... - c_order.
    void multiply_reversed(std::ptrdiff_t n, double x[]) const;
};

// Where the zeros of 1 - c_1 z - ... lie, by the recursion of Durbin and Levinson: stable are those outside the unit
// circle, and a margin tells how near to it counts as on it. c is lost. A determinant is multiplied by 1 - a^2 for each
// partial autocorrelation a that is inside.
enum class Stability { outside = -1, on_boundary, inside };
Stability find_stability(std::ptrdiff_t order, double margin, double c[], double* determinant = nullptr);

// A series v of n values in three forms. With the polynomials PHI, phi, THETA and theta of the model,
//     y = v / (theta THETA),  a = phi PHI y,  f = the first `span` values of phi PHI y with reversed coefficients.
// v' V^-1 v = a' a - f' f, where V are the covariances of an autoregression through the moving average that was at rest
// before v begins.
struct FilteredSeries {
    double *y, *a, *f;
};

class SeasonalFilter {
public:
    SeasonalFilter(const Xel_ArimaOrders& orders, const double coefficients[], std::ptrdiff_t n);

    std::ptrdiff_t length() const { return n_; }
    std::ptrdiff_t start_length() const { return span_; }
    std::ptrdiff_t memory() const { return 2 * n_ + span_; }  // of a filtered series

    // From v in the place of y.
    void filter(const FilteredSeries& x) const;
    // a1' a2 - f1' f2
    double product(const FilteredSeries& first, const FilteredSeries& second) const;

    // Calls take(k, derivative) for each coefficient, k = 0, 1, ..., with the derivatives of a and f. Both places are
    // scratch.
    template <class Take>
    void differentiate(const FilteredSeries& x, const FilteredSeries& base, const FilteredSeries& derivative,
                       const Take& take) const
    {
        std::ptrdiff_t k = 0;
        for (const Group group : {Group::phi, Group::theta, Group::seasonal_phi, Group::seasonal_theta}) {
            const Polynomial& polynomial = polynomials_[static_cast<int>(group)];
            if (polynomial.order == 0) continue;
            start_group(x, group, base);
            for (std::ptrdiff_t i = 1; i <= polynomial.order; ++i) {
                const bool regressive = group == Group::phi || group == Group::seasonal_phi;
                shift(n_, base.a, i * polynomial.step, derivative.a);
                shift(span_, base.f, (regressive ? polynomial.order - i : i) * polynomial.step, derivative.f);
                take(k++, derivative);
            }
        }
    }

    // The logarithm of the variance of a first value relative to that of the errors, as far as the determinant of V has
    // it: sum of -j log(1 - a_j^2) over the partial autocorrelations a_j; span + 1 elements of work.
    double log_determinant(double work[]) const;
    // The derivatives of log_determinant by the coefficients of the autoregression, those of phi and then of PHI; twice
    // as much work.
    void find_determinant_slopes(double slopes[], double work[]) const;

private:
    enum class Group { phi, theta, seasonal_phi, seasonal_theta };

    void multiply_out(double c[]) const;
    static void shift(std::ptrdiff_t n, const double x[], std::ptrdiff_t steps, double later[]);
    void start_group(const FilteredSeries& x, Group group, const FilteredSeries& base) const;

    Polynomial polynomials_[4];
    std::ptrdiff_t n_, span_;
};

}  // namespace xel::stats
