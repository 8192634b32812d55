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
    if (type == Xel_ScheffeInterval) {
        const Deviate f = f_deviate(level, nt - 1.0, df);
        return f.outcome == Deviate::found ? std::sqrt((nt - 1.0) * f.value) : NAN;
    }
    const auto deviate = [df](Xel_TailProbability tail, double p) {
        const Deviate t = student_deviate(symmetric_level(tail, p), df, worker_hill_constant);
        return t.outcome == Deviate::found ? t.value : NAN;
    };
    const double pairs = 0.5 * nt * (nt - 1.0);
    if (type == Xel_BonferroniInterval) return deviate(Xel_TwoTailSignif, (1.0 - level) / pairs);
    return deviate(Xel_TwoTailConfid, type == Xel_DunnInterval ? std::pow(level, 1.0 / pairs) : level);
}

// Finds the interval for each pair of means, whose standard errors stand beneath the diagonal of errors.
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
