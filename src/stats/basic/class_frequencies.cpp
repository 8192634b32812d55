/*
 * Finds the counts to expect in classes under a given distribution, and sums the squared distances
 * of observed counts from expected ones, each divided by the expected one.
 */
#include "stats/basic/class_frequencies.hpp"

namespace xel::stats {

bool expected_frequencies(const NullDistribution& distribution, double total, Integer classes, const double limits[],
                          double expected[])
{
    // For a uniform distribution the limits themselves take the place of the probabilities, without a rounding error
    // from its width.
    const bool uniform = distribution.kind == Xel_Uniform;
    const double first = uniform ? distribution.a : 0.0, last = uniform ? distribution.b : 1.0;
    double below = first;
    bool found = true;
    for (Integer i = 0; i < classes; ++i) {
        const double up_to = i == classes - 1 ? last : uniform ? limits[i] : distribution.at_most(limits[i]);
        // With total 100, a uniform distribution from 0 to 10 and the limits 2 and 5, the counts
        // are 20, 30 and 50.
        expected[i] = total * (up_to - below) / (last - first);
        // A NaN alone differs from itself. It spoils this class and the next, but the loop goes
        // on.
        found &= up_to == up_to;
        below = up_to;
    }
    return found;
}

FrequencyComparison compare_frequencies(Integer classes, const Integer observed[], const double expected[],
                                        double contributions[])
{
    FrequencyComparison result{0.0, 0, 0};
    for (Integer i = 0; i < classes; ++i) {
        result.rare += expected[i] < 1.0;
        // The quotient would be infinite here. Contributions from this class on stay unwritten.
        if (expected[i] == 0.0 && observed[i] != 0) {
            result.impossible = i + 1;
            return result;
        }
        const double excess = observed[i] - expected[i];
        const double contribution = expected[i] == 0.0 ? 0.0 : excess * excess / expected[i];
        if (contributions != nullptr) contributions[i] = contribution;
        result.chi_square += contribution;
    }
    return result;
}

}  // namespace xel::stats
