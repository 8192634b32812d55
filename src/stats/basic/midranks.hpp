// Ranks of observations, where equal ones share the mean of the ranks they occupy.
#pragma once

#include <functional>
#include <limits>

#include "frame/number_sort.hpp"

namespace xel::stats {

// Ranks x from 1 on, and calls tied(t) for each group of t > 1 equal values. A NaN has no rank: it gets a NaN. order
// has n elements, and receives the observations by ascending values. equal(first, value) tells whether a value counts
// as equal to the least one of a group.
template <class Tied, class Equal = std::equal_to<double>>
void rank_values(Integer n, const double x[], Integer order[], double ranks[], Tied tied, Equal equal = {})
{
    sort_number_indices(order, n, x);
    for (Integer first = 0, end = 0; first < n; first = end) {
        const double value = x[order[first]];
        for (end = first + 1; end < n && equal(value, x[order[end]]);) ++end;
        const double rank = value == value ? 0.5 * (first + 1.0 + end) : std::numeric_limits<double>::quiet_NaN();
        for (Integer k = first; k < end; ++k) ranks[order[k]] = rank;
        if (end - first > 1) tied(static_cast<double>(end - first));
    }
}

// By how much t tied values lower the sum of the squared ranks.
inline double squares_lost(double t) { return (t - 1.0) * t * (t + 1.0) / 12.0; }

// The ranks, and by how much ties have lowered the sum of their squares: a multiple of 1/2, 0 without ties.
template <class Equal = std::equal_to<double>>
double rank_with_ties(Integer n, const double x[], Integer order[], double ranks[], Equal equal = {})
{
    double lost = 0.0;
    const auto tied = [&](double t) { lost += squares_lost(t); };
    rank_values(n, x, order, ranks, tied, equal);
    return lost;
}

}  // namespace xel::stats
