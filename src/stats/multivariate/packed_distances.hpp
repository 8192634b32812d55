// Distances between n objects: the triangle beneath the diagonal, row by row: (1, 0), (2, 0), (2, 1), (3, 0), ...
#pragma once

#include <cstddef>

#include "stats/regression/observations.hpp"

namespace xel::stats {

constexpr std::ptrdiff_t pairs_of(std::ptrdiff_t n) { return n * (n - 1) / 2; }
// Where the distance between i and k stands, i > k.
constexpr std::ptrdiff_t pair_index(std::ptrdiff_t i, std::ptrdiff_t k) { return pairs_of(i) + k; }

// The first of the distances that isn't at least 0, or their number.
inline std::ptrdiff_t first_bad_distance(std::ptrdiff_t n, const double d[])
{
    const std::ptrdiff_t pairs = pairs_of(n);
    std::ptrdiff_t i = 0;
    while (i < pairs && d[i] >= 0.0) ++i;
    return i;
}

// The scales of the selected variables: Xel_VarScaleStd their standard deviations, Xel_VarScaleRange their ranges,
// Xel_NoVarScale 1; the caller's own remain. Returns whether all are positive.
bool find_scales(Integer scale, const Observations& data, double s[]);

// Adds the distances of the kind Xel_DistAbs, Xel_DistEuclid or Xel_DistSquared to d. Returns false without memory.
bool add_distances(Integer kind, const Observations& data, const double s[], double d[]);

}  // namespace xel::stats
