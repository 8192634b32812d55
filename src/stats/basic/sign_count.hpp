// The sign test.
#pragma once

#include <limits>

#include "stats/basic/counts.hpp"

namespace xel::stats {

struct SignCount {
    Integer below, untied;
    bool unordered;  // there is a NaN

    // The chance of so few below among those that aren't tied; of one fewer where those below are more than half, so
    // that the two directions add up to 1.
    double probability() const
    {
        if (unordered) return std::numeric_limits<double>::quiet_NaN();
        const double n = untied, k = below;
        return 2.0 * k == n ? 0.5 : binomial_tails(n, 0.5, 2.0 * k < n ? k : k - 1.0).lower;
    }
};

// How many x are below their y.
inline SignCount count_signs(Integer n, const double x[], const double y[])
{
    SignCount signs{0, 0, false};
    for (Integer i = 0; i < n; ++i) {
        signs.below += x[i] < y[i];
        signs.untied += x[i] != y[i];
        signs.unordered |= !(x[i] <= y[i] || x[i] > y[i]);
    }
    return signs;
}

}  // namespace xel::stats
