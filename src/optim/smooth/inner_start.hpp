// Where to begin if the way to the linear rows has led into a corner from which the functions show no way on. Of goods
// for a budget only one may be left there: their use sqrt(x y) is 0 and has no slope.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

// Whether the slopes of F show no way on. Where other functions matter, F may well be flat.
inline bool are_dead_end(std::ptrdiff_t n, const double slopes[], bool is_alone)
{
    return !all_finite(n, slopes) || (is_alone && largest_size(n, slopes) == 0.0);
}

// The bounds of n variables and, from the first one on up to the count, of linear rows, which have these values at x.
struct RowsAround {
    std::ptrdiff_t n, first, count;
    const double *bl, *bu, *values;
};

// Takes x, with 1 for each 0, along the ray from the origin to the first of the rows that it misses: all variables keep
// their share. The way from there to the other rows might end in a corner again. So lower receives bounds to be tried
// first, by which each variable stays a part of its size above its own.
template <class FindValues>
void begin_inside(const RowsAround& rows, double x[], double lower[], FindValues find_values)
{
    constexpr double farthest = 1e10;    // beyond it a row's value is next to nothing by chance
    constexpr double least_part = 0.02;  // e04ucc begins on bounds that are nearer than a part of 0.01
    std::replace(x, x + rows.n, 0.0, 1.0);
    find_values();
    double nearest = farthest;
    for (std::ptrdiff_t i = rows.first; i < rows.count; ++i) {
        const double value = rows.values[i - rows.first];
        const double bound = std::min(std::max(value, rows.bl[i]), rows.bu[i]), factor = bound / value;
        if (bound != value && factor > 0.0) nearest = std::min(nearest, factor);
    }
    if (nearest < farthest) scale(rows.n, nearest, x);
    std::copy_n(rows.bl, rows.count, lower);
    for (std::ptrdiff_t j = 0; j < rows.n; ++j)
        if (x[j] > 0.0) lower[j] = std::min(std::max(rows.bl[j], 0.0) + least_part * x[j], rows.bu[j]);
}

}  // namespace xel::optim
