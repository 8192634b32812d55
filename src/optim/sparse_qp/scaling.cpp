#include "optim/sparse_qp/scaling.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {
namespace {

constexpr Integer last_pass = 10;

// The geometric mean of the extremes, with small elements held up.
double mean(double smallest, double largest)
{
    return std::sqrt(largest) * std::sqrt(std::max(smallest, 1e-4 * largest));
}

struct Extremes {
    double smallest, largest = 0.0;
    void meet(double size)
    {
        smallest = std::min(smallest, size);
        largest = std::max(largest, size);
    }
};

ScaleSummary summarise(const double scale[], Integer count, bool columns, const RowKind kind[])
{
    ScaleSummary summary{columns};
    summary.all = count;
    for (Integer k = 0; k < count; ++k) {
        const double s = scale[k];
        if (!columns && kind[k] == RowKind::free) continue;
        if (summary.smallest_index == 0 || s < summary.smallest) summary.smallest = s, summary.smallest_index = k + 1;
        if (summary.largest_index == 0 || s > summary.largest) summary.largest = s, summary.largest_index = k + 1;
        summary.moderate += s > 0.5 && s < 2.0;
    }
    return summary;
}

}  // namespace

void find_scales(const ColumnMatrix& a, const RowKind kind[], const double lower[], const double upper[],
                 double infinity, double tolerance, const ScalingRange& range, double scale[], double rmin[],
                 double rmax[], SimplexMonitor& monitor)
{
    double *const column = scale, *const row = scale + a.n;
    std::fill_n(scale, a.variables(), 1.0);
    const double big = 0.1 * infinity;
    const auto is_fixed = [&](Integer j) { return lower[j] == upper[j]; };
    const auto each = [&](Integer j, auto&& visit) {
        for (Integer k = a.start[j]; k < a.start[j + 1]; ++k)
            if (const double size = std::fabs(a.value[k]); size > 0.0) visit(a.row[k], size);
    };

    monitor.scaling_begins();
    double last_ratio = big;
    for (Integer pass = 0;; ++pass) {
        Extremes all{big};
        double ratio = 1.0;
        for (Integer j = range.first_column; j < a.n; ++j) {
            if (is_fixed(j)) continue;
            Extremes here{big};
            each(j, [&](Integer i, double size) {
                if (kind[i] != RowKind::free) here.meet(size / row[i]);
            });
            const bool counts = here.largest > (j < range.jacobian_columns ? 0.01 : 0.0);
            if (pass > 0) column[j] = counts ? mean(here.smallest, here.largest) : 1.0;
            if (here.largest == 0.0) continue;
            all.meet(here.smallest / column[j]);
            all.meet(here.largest / column[j]);
            ratio = std::max(ratio, here.largest / here.smallest);
        }
        monitor.scaling_pass(pass, all.smallest, all.largest, ratio);
        if (pass == last_pass || (pass > 2 && !(ratio < tolerance * last_ratio))) break;
        last_ratio = ratio;

        std::fill_n(rmin, a.m, big);
        std::fill_n(rmax, a.m, 0.0);
        for (Integer j = 0; j < a.n; ++j) {
            if (is_fixed(j)) continue;
            each(j, [&](Integer i, double size) {
                rmin[i] = std::min(rmin[i], size / column[j]);
                rmax[i] = std::max(rmax[i], size / column[j]);
            });
        }
        for (Integer i = range.first_row; i < a.m; ++i)
            row[i] = i < range.jacobian_rows && rmax[i] <= 0.01 ? 1.0 : mean(rmin[i], rmax[i]);
    }

    // Up to here the columns' scales divided.
    for (Integer j = 0; j < a.n; ++j) column[j] = 1.0 / column[j];
    monitor.scales_found(summarise(column, a.n, true, kind));
    for (Integer i = range.first_row; i < a.m; ++i) {
        if (kind[i] == RowKind::free) row[i] = rmax[i];
        if (row[i] == 0.0) row[i] = 1.0;
    }
    monitor.scales_found(summarise(row, a.m, false, kind));
}

}  // namespace xel::optim::sparse
