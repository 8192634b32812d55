/*
 * Finds scales for the columns and rows of a sparse matrix by dividing them in turn by a geometric
 * mean of their extreme elements. find_scales leads: without Jacobian rows it asks may_have_errors
 * whether some row holds elements tiny beside its largest, and if so find_units prepares units by
 * which balance tells which elements to leave out. The stages share the caller's work arrays: rmin
 * and rmax are filled anew by each user, but unit must last until balance ends. In scale the
 * columns come first, then the rows; a scaled element is element * column / row.
 */
#include "optim/sparse_qp/scaling.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {
namespace {

constexpr Integer last_pass = 10;
// A smaller part of other elements may be what rounding errors have left of a 0, as in 0.3 - 0.2 - 0.1.
constexpr double least_part = 1e-8;

// The geometric mean of the extremes, with elements below this part of the largest held up.
double mean(double smallest, double largest, double part = 1e-4)
{
    // Taking the roots apart keeps the product of the extremes from overflowing or vanishing. With
    // 1e-6 and 100, the smaller is held up to 0.01, so the mean is 10 * 0.1 = 1.
    return std::sqrt(largest) * std::sqrt(std::max(smallest, part * largest));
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
        // Free rows are left out of the extremes and of moderate, though summary.all includes
        // them. The array kind goes by rows, so it must not be read for columns.
        if (!columns && kind[k] == RowKind::free) continue;
        // Indices count from 1, as 0 means that none has been met yet. Of equal scales the first
        // is kept.
        if (summary.smallest_index == 0 || s < summary.smallest) summary.smallest = s, summary.smallest_index = k + 1;
        if (summary.largest_index == 0 || s > summary.largest) summary.largest = s, summary.largest_index = k + 1;
        summary.moderate += s > 0.5 && s < 2.0;
    }
    return summary;
}

// What a variable does most in any row, or in the function.
double largest_of_column(const ScalingProblem& problem, Integer j)
{
    double largest = j < std::ssize(problem.slope) ? std::fabs(problem.slope[j]) : 0.0;
    problem.a.each(j, [&](Integer, double element) { largest = std::max(largest, std::fabs(element)); });
    return largest;
}

// Without `unit` all elements tell scales, else those that are something in these or beside others of their column.
void balance(const ScalingProblem& problem, const double unit[], double scale[], const ScalingWork& work,
             SimplexMonitor& monitor)
{
    const ColumnMatrix& a = problem.a;
    const RowKind* const kind = problem.kind;
    const ScalingRange& range = problem.range;
    double *const column = scale, *const row = scale + a.n, *const rmin = work.rmin, *const rmax = work.rmax;
    std::fill_n(scale, a.variables(), 1.0);
    const double big = 0.1 * problem.infinity;
    const auto each = [&](Integer j, auto&& visit) {
        const double nothing = unit != nullptr ? least_part * largest_of_column(problem, j) : 0.0;
        a.each(j, [&](Integer i, double element) {
            const double size = std::fabs(element);
            // Both tests must hold: tiny beside the column's largest, and tiny in the units of its
            // row and column. Without unit, nothing is 0, so the first test fails and the null
            // pointer is never read.
            const bool is_nothing = size < nothing && size * unit[j] < least_part * unit[std::ptrdiff_t{a.n} + i];
            if (size > 0.0 && !is_nothing) visit(i, size);
        });
    };

    monitor.scaling_begins();
    double last_ratio = big;
    for (Integer pass = 0;; ++pass) {
        Extremes all{big};
        double ratio = 1.0;
        for (Integer j = range.first_column; j < a.n; ++j) {
            if (problem.is_fixed(j)) continue;
            Extremes here{big};
            each(j, [&](Integer i, double size) {
                if (kind[i] != RowKind::free) here.meet(size / row[i]);
            });
            const bool counts = here.largest > (j < range.jacobian_columns ? 0.01 : 0.0);
            // Pass 0 leaves the columns at 1, so it measures the matrix as given. An empty column
            // gets 1, as does a Jacobian column whose largest element is at most 0.01.
            if (pass > 0) column[j] = counts ? mean(here.smallest, here.largest) : 1.0;
            if (here.largest == 0.0) continue;
            all.meet(here.smallest / column[j]);
            all.meet(here.largest / column[j]);
            ratio = std::max(ratio, here.largest / here.smallest);
        }
        monitor.scaling_pass(pass, all.smallest, all.largest, ratio);
        // Rows are updated at least three times before slow progress can end the loop: were the
        // tolerance 0.9, a ratio going from 1000 to 950 would. Leaving here means the columns were
        // fitted to the final rows.
        if (pass == last_pass || (pass > 2 && !(ratio < problem.tolerance * last_ratio))) break;
        last_ratio = ratio;

        std::fill_n(rmin, a.m, big);
        std::fill_n(rmax, a.m, 0.0);
        // Columns before first_column keep their scale of 1 but still shape the rows.
        for (Integer j = 0; j < a.n; ++j) {
            if (problem.is_fixed(j)) continue;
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
        // Free rows had no say in the columns' scales and are divided by their largest element,
        // not by a mean.
        if (kind[i] == RowKind::free) row[i] = rmax[i];
        // A row where no element counted has 0 here, by which nobody could divide.
        if (row[i] == 0.0) row[i] = 1.0;
    }
    monitor.scales_found(summarise(row, a.m, false, kind));
}

// Units of variables and rows in which the elements come near 1. Free rows count: a variable may have nothing but a
// price and a rounding error.
void find_units(const ScalingProblem& problem, const ScalingWork& work)
{
    const ColumnMatrix& a = problem.a;
    double *const column = work.unit, *const row = work.unit + a.n;
    const auto each = [&](Integer j, auto&& visit) {
        const auto meet = [&](Integer i, double element) {
            if (element != 0.0) visit(i, std::fabs(element));
        };
        a.each(j, meet);
        // The slope acts as one more row, a.m, so unit, rmin and rmax each need an element beyond
        // the last row.
        if (j < std::ssize(problem.slope)) meet(a.m, problem.slope[j]);
    };
    std::fill_n(work.unit, std::ptrdiff_t{a.variables()} + 1, 1.0);
    constexpr double part = 0.01;  // less lets rounding errors draw units apart from period to period of a plan
    for (Integer pass = 0; pass < last_pass; ++pass) {
        std::fill_n(work.rmin, a.m + 1, HUGE_VAL);
        std::fill_n(work.rmax, a.m + 1, 0.0);
        for (Integer j = 0; j < a.n; ++j) {
            if (problem.is_fixed(j)) continue;
            each(j, [&](Integer i, double size) {
                work.rmin[i] = std::min(work.rmin[i], size * column[j]);
                work.rmax[i] = std::max(work.rmax[i], size * column[j]);
            });
        }
        for (Integer i = 0; i <= a.m; ++i)
            if (work.rmax[i] > 0.0) row[i] = mean(work.rmin[i], work.rmax[i], part);
        for (Integer j = 0; j < a.n; ++j) {
            Extremes here{HUGE_VAL};
            each(j, [&](Integer i, double size) { here.meet(size / row[i]); });
            // Here a column's unit multiplies from the start, hence the inverse. Fixed columns get
            // units too, though they don't shape the rows'.
            if (here.largest > 0.0) column[j] = 1.0 / mean(here.smallest, here.largest, part);
        }
    }
}

}  // namespace

bool may_have_errors(const ScalingProblem& problem, double largest[])
{
    const ColumnMatrix& a = problem.a;
    const auto each = [&](auto&& visit) {
        for (Integer j = 0; j < a.n; ++j)
            if (!problem.is_fixed(j)) a.each(j, [&](Integer i, double element) { visit(i, std::fabs(element)); });
    };
    std::fill_n(largest, a.m, 0.0);
    each([&](Integer i, double size) { largest[i] = std::max(largest[i], size); });
    bool any_is_nothing = false;
    // A second sweep is needed, since a row's largest element is known only after all columns.
    // Beside 5000 the limit is 5e-5, so 1e-6 counts as nothing; an exact 0 doesn't.
    each([&](Integer i, double size) { any_is_nothing |= size > 0.0 && size < least_part * largest[i]; });
    return any_is_nothing;
}

void find_scales(const ScalingProblem& problem, double scale[], const ScalingWork& work, SimplexMonitor& monitor)
{
    const bool has_units = problem.range.jacobian_rows == 0 && may_have_errors(problem, work.rmax);
    if (has_units) find_units(problem, work);
    balance(problem, has_units ? work.unit : nullptr, scale, work, monitor);
}

}  // namespace xel::optim::sparse
