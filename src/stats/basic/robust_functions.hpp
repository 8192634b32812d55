// What robust estimates are made of: functions that bound the influence of an observation, and the median.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/number_sort.hpp"
#include "linalg/kernels/strided.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {

inline constexpr double upper_quartile = 0.67448975019608171;  // of the standard normal distribution

// The influence of a standardised residual, and its derivative.
struct Psi {
    enum Kind : Integer { least_squares, huber, hampel, andrews, tukey };
    Integer kind;
    double c = 0.0, h1 = 0.0, h2 = 0.0, h3 = 0.0;  // where Huber's function and Hampel's have their corners

    double operator()(double t) const
    {
        const double size = std::fabs(t);
        switch (kind) {
            case huber:
                return std::clamp(t, -c, c);
            case hampel:
                if (size <= h1) return t;
                return std::copysign(size <= h2 ? h1 : size >= h3 ? 0.0 : h1 * (h3 - size) / (h3 - h2), t);
            case andrews:
                return size <= pi ? std::sin(t) : 0.0;
            case tukey:
                return size <= 1.0 ? t * (1.0 - t * t) * (1.0 - t * t) : 0.0;
            default:
                return t;
        }
    }
    double derivative(double t) const
    {
        const double size = std::fabs(t);
        switch (kind) {
            case huber:
                return size <= c ? 1.0 : 0.0;
            case hampel:
                return size < h1 ? 1.0 : size > h2 && size < h3 ? h1 / (h2 - h3) : 0.0;
            case andrews:
                return size <= pi ? std::cos(t) : 0.0;
            case tukey:
                return size <= 1.0 ? (1.0 - t * t) * (1.0 - 5.0 * t * t) : 0.0;
            default:
                return 1.0;
        }
    }
};

// Half the square of t, for all kinds but least squares of at most d; and its mean for a standard normal t.
inline double chi(Integer kind, double t, double d)
{
    const double bounded = kind == Psi::least_squares ? t : std::fmin(std::fabs(t), d);
    return 0.5 * bounded * bounded;
}
inline double mean_of_chi(double d)
{
    if (d > 40.0) return 0.5;
    return 0.5 * gamma_tails(0.5 * d * d, 1.5).lower + d * d * normal_tail(d);
}

// The median and the median absolute deviation from it, for an even n the lower of the two in the middle. sorted
// receives the n >= 1 values in ascending order.
struct MedianAndDeviation {
    double median, deviation;
};
inline double median_of_sorted(Integer n, const double sorted[])
{
    const Integer k = (n - 1) / 2;
    return n % 2 == 1 ? sorted[k] : 0.5 * sorted[k] + 0.5 * sorted[k + 1];
}
inline MedianAndDeviation median_and_deviation(Integer n, Strided<const double> x, double sorted[])
{
    for (Integer i = 0; i < n; ++i) sorted[i] = x[i];
    sort_doubles(sorted, sorted + n);
    const double median = median_of_sorted(n, sorted);
    // The deviations ascend on either side; the first half of them all is passed in order.
    Integer below = (n - 1) / 2, above = below + 1;
    double deviation = 0.0;
    for (Integer step = 0; step <= (n - 1) / 2; ++step) {
        const bool take_below = above >= n || (below >= 0 && median - sorted[below] <= sorted[above] - median);
        deviation = take_below ? median - sorted[below--] : sorted[above++] - median;
    }
    return {median, std::isnan(sorted[n - 1]) ? NAN : deviation};
}

}  // namespace xel::stats
