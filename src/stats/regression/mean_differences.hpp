// Confidence intervals for the differences between means.
#pragma once

#include <cmath>

#include "linalg/kernels/matrix_view.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/studentized_range.hpp"

namespace xel::stats {

// How many standard errors the limits are from a difference; a NaN where that can't be found.
inline double interval_factor(Xel_IntervalMethod type, Integer nt, double df, double level)
{
    if (type == Xel_TukeyInterval) return std::sqrt(0.5) * StudentizedRange(df, nt).deviate(level);
    // The others are points of F; that of Student's t is the one with 1 degree of freedom.
    const double pairs = 0.5 * nt * (nt - 1.0), df1 = type == Xel_ScheffeInterval ? nt - 1.0 : 1.0;
    const double within = type == Xel_BonferroniInterval ? 1.0 - (1.0 - level) / pairs
                        : type == Xel_DunnInterval       ? std::pow(level, 1.0 / pairs)
                                                         : level;
    const Deviate f = f_deviate(within, df1, df);
    return f.outcome == Deviate::found ? std::sqrt(df1 * f.value) : NAN;
}

// For each pair of means, whose standard errors stand beneath the diagonal of errors.
inline void find_intervals(Integer count, const double means[], const MatrixView<const double>& errors, double factor,
                           double lower[], double upper[], Integer significant[])
{
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t i = 1; i < count; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j, ++k) {
            const double difference = means[i] - means[j];
            lower[k] = difference - factor * errors(i, j);
            upper[k] = difference + factor * errors(i, j);
            significant[k] = std::fabs(difference) / errors(i, j) >= factor;
        }
}

}  // namespace xel::stats
