// Where to begin if the functions show no way on from the start, or from the corner into which the way to the linear
// rows has led. Of goods for a budget only one may be left there: their use sqrt(x y) is 0 and has no slope.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

// Whether the slopes of F show no way on. F may well be flat where other functions matter, or where the caller begins,
// as that may be the solution. Estimates may hide a dead end: an infinite slope looks finite, and one of 0 doesn't look
// so.
inline bool are_dead_end(std::ptrdiff_t n, const double slopes[], bool flat_counts, bool may_hide_it)
{
    return !all_finite(n, slopes) || (flat_counts && (may_hide_it || largest_size(n, slopes) == 0.0));
}

// Whether the way from the start to x has ended on a bound.
inline bool has_met_bound(std::ptrdiff_t n, const double start[], const double x[], const double bl[],
                          const double bu[])
{
    for (std::ptrdiff_t j = 0; j < n; ++j)
        if (x[j] != start[j] && (x[j] == bl[j] || x[j] == bu[j])) return true;
    return false;
}

// The bounds of n variables and, from the first one on up to the count, of linear rows. At x these have the values, and
// terms of these sizes.
struct RowsAround {
    std::ptrdiff_t n, first, count;
    const double *bl, *bu;
    double infinity;  // a bound of this size is none
    const double *values, *sizes;
};

// Takes x, with 1 for each 0, or -1 where only that is allowed, along the ray from the origin to the first of the rows
// that it misses: all variables keep their share. The way from there to the other rows might end in a corner again. So
// x is first brought within narrower bounds, lower and upper, by find_point(), which returns whether there is a point:
// they keep variables and rows a part of their size off their own, and what is above 0 stays there. measure() finds the
// rows' values and sizes.
template <class Measure, class FindPoint>
void begin_inside(const RowsAround& rows, double x[], double lower[], double upper[], Measure measure,
                  FindPoint find_point)
{
    constexpr double farthest = 1e10;  // beyond it a row's value is next to nothing by chance
    constexpr double least_part = 1e-3;
    for (std::ptrdiff_t j = 0; j < rows.n; ++j)
        if (x[j] == 0.0) x[j] = rows.bl[j] < rows.bu[j] && rows.bu[j] <= 0.0 ? -1.0 : 1.0;
    measure();
    double nearest = farthest;
    for (std::ptrdiff_t i = rows.first; i < rows.count; ++i) {
        const double value = rows.values[i - rows.first];
        const double bound = std::min(std::max(value, rows.bl[i]), rows.bu[i]), factor = bound / value;
        if (bound != value && factor > 0.0) nearest = std::min(nearest, factor);
    }
    if (nearest == farthest) nearest = 1.0;
    scale(rows.n, nearest, x);

    std::copy_n(rows.bl, rows.count, lower);
    std::copy_n(rows.bu, rows.count, upper);
    const auto keep_off = [&](std::ptrdiff_t i, double size) {
        const double middle = 0.5 * (lower[i] + upper[i]);
        if (lower[i] > -rows.infinity) lower[i] = std::min(lower[i] + least_part * size, middle);
        if (upper[i] < rows.infinity) upper[i] = std::max(upper[i] - least_part * size, middle);
    };
    for (std::ptrdiff_t j = 0; j < rows.n; ++j) {
        if (x[j] > 0.0) lower[j] = std::max(lower[j], 0.0);
        keep_off(j, std::fabs(x[j]));
    }
    for (std::ptrdiff_t i = rows.first; i < rows.count; ++i) keep_off(i, nearest * rows.sizes[i - rows.first]);
    if (find_point()) return;

    // As between what is supplied and as much that is wanted: only variables stay off their lower bounds, or off upper
    // ones up to 0.
    std::copy(rows.bl + rows.first, rows.bl + rows.count, lower + rows.first);
    std::copy(rows.bu + rows.first, rows.bu + rows.count, upper + rows.first);
    for (std::ptrdiff_t j = 0; j < rows.n; ++j)
        if (rows.bu[j] > 0.0) upper[j] = rows.bu[j];
        else lower[j] = rows.bl[j];
    find_point();
}

}  // namespace xel::optim
