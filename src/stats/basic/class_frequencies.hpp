// Chi-square tests of frequencies.
#pragma once

#include <cmath>
#include <numeric>

#include "frame/machine.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/null_distribution.hpp"

namespace xel::stats {

// P(X > statistic); NaN for a NaN.
inline double chi_square_probability(double statistic, double df)
{
    return std::isnan(statistic) ? statistic : chi_square_tails(statistic, df).upper;
}

// Whether probabilities add up to 1 but for the rounding errors of their sum and their own.
inline bool sum_to_one(Integer n, const double probabilities[])
{
    return std::fabs(std::accumulate(probabilities, probabilities + n, 0.0) - 1.0) <= (n + 10.0) * precision;
}

// The frequencies to expect in classes with the given limits between them, the first and the last class being open.
// False where a probability couldn't be found.
bool expected_frequencies(const NullDistribution& distribution, double total, Integer classes, const double limits[],
                          double expected[]);

struct FrequencyComparison {
    double chi_square;
    Integer rare;        // classes where less than 1 is expected
    Integer impossible;  // the first class, from 1 on, that isn't empty though 0 is expected; the sum ends there. Or 0
};
// contributions may be null.
FrequencyComparison compare_frequencies(Integer classes, const Integer observed[], const double expected[],
                                        double contributions[]);

}  // namespace xel::stats
