/*
 * Adds the distances between all pairs of objects to a packed triangle. A caller first has
 * find_scales check or find a positive scale for each selected variable, then hands the scales to
 * add_distances. That gathers the selected variables in columns without gaps, and add_tiles sums
 * over them for one tile of objects at a time. Results are added to what d holds, so d must be set
 * before.
 */
#include "stats/multivariate/packed_distances.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/types.h"

namespace xel::stats {
namespace {

double range(Strided<const double> x, Integer n)
{
    double low = x[0], high = x[0];
    for (Integer i = 1; i < n; ++i) {
        high = larger(high, x[i]);
        // The smaller number is the negated larger one of the negatives: for 2 and -3, -larger(-2,
        // 3) gives -3.
        low = -larger(-low, -x[i]);
    }
    return high - low;
}

double standard_deviation(const Observations& data, Integer j)
{
    double mean, sum;
    sums_of_squares({data.n, 1, data.x.from(0, j)}, Xel_MeanInclude, &mean, &sum);
    // Squares can vanish or overflow where deviations don't: 1e-170 squared is 0. The sum is then
    // taken again from scaled deviations. A single object ends in 0 / 0, a NaN, which find_scales
    // refuses.
    if (sum > 0x1p-900 && is_finite(sum)) return std::sqrt(sum / (data.n - 1.0));
    ScaledSum deviations;
    for (Integer i = 0; i < data.n; ++i) deviations.add(data.x(i, j) - mean);
    return deviations.norm() / std::sqrt(data.n - 1.0);
}

// So many objects at a time that their variables stay in the nearest cache while all later ones pass by.
constexpr std::ptrdiff_t tile = 256;

template <Integer kind>
void add_tiles(std::ptrdiff_t n, std::ptrdiff_t m, const double columns[], const double s[], double unit, double d[])
{
    double sum[tile];
    for (std::ptrdiff_t first = 0; first < n; first += tile) {
        for (std::ptrdiff_t i = first + 1; i < n; ++i) {
            // An object within the tile meets only those before it. Object 300 meets 0 to 255 in
            // the first tile and the 44 from 256 to 299 in the second.
            const std::ptrdiff_t count = std::min(i - first, tile);
            std::fill_n(sum, count, 0.0);
            for (std::ptrdiff_t j = 0; j < m; ++j) {
                const double *const x = columns + j * n + first, at = columns[j * n + i], scale = s[j];
                const auto add = [&](auto scaled) {
                    for (std::ptrdiff_t k = 0; k < count; ++k) {
                        const double e = scaled(at - x[k]);
                        sum[k] += kind == Xel_DistAbs ? std::fabs(e) : e * e;
                    }
                };
                if (scale == 1.0) add([](double e) { return e; });
                else add([=](double e) { return e / scale; });
            }
            double* const row = d + pair_index(i, first);
            for (std::ptrdiff_t k = 0; k < count; ++k)
                row[k] += kind == Xel_DistEuclid ? unit * std::sqrt(sum[k]) : sum[k];
        }
    }
}

}  // namespace

bool find_scales(Integer scale, const Observations& data, double s[])
{
    for (Integer j = 0; j < data.m; ++j) {
        if (!data.has_variable(j)) continue;
        if (scale == Xel_VarScaleStd) s[j] = standard_deviation(data, j);
        else if (scale == Xel_VarScaleRange) s[j] = range(column(data.x, 0, j), data.n);
        else if (scale == Xel_NoVarScale) s[j] = 1.0;
        // Written so that a NaN fails too; the caller's own scales are tested as well.
        if (!(s[j] > 0.0)) return false;
    }
    return true;
}

bool add_distances(Integer kind, const Observations& data, const double s[], double d[])
{
    double *columns, *scales;
    const Integer variables = data.variables();
    const WorkArrays memory(array(columns, variables, data.n), array(scales, variables));
    if (!memory) return false;
    std::ptrdiff_t taken = 0;
    for (Integer j = 0; j < data.m; ++j) {
        if (!data.has_variable(j)) continue;
        for (std::ptrdiff_t i = 0; i < data.n; ++i) columns[taken * data.n + i] = data.x(i, j);
        scales[taken++] = s[j];
    }
    double unit = 1.0;
    if (kind == Xel_DistEuclid) {
        // Squares on the way may leave the range that the distances are in.
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < taken; ++j)
            largest = std::max(largest, range({columns + j * data.n, 1}, data.n) / scales[j]);
        // Scales times unit make each quotient larger by the working scale, which add_tiles takes
        // back after the root. With a working scale of 4, a difference of 6 over a scale of 2
        // becomes 6 / 0.5 = 12, and 0.25 * 12 is 3 again.
        unit = 1.0 / working_scale(largest);
        for (std::ptrdiff_t j = 0; j < taken; ++j) scales[j] *= unit;
    }
    if (kind == Xel_DistAbs) add_tiles<Xel_DistAbs>(data.n, taken, columns, scales, unit, d);
    else if (kind == Xel_DistEuclid) add_tiles<Xel_DistEuclid>(data.n, taken, columns, scales, unit, d);
    else add_tiles<Xel_DistSquared>(data.n, taken, columns, scales, unit, d);
    return true;
}

}  // namespace xel::stats
