/*
 * Boils a program and its solution down to figures for a report, and changes neither. One pass
 * classifies the bounds of the columns and rows together, and a second finds the range of element
 * sizes. The solution is judged by two searches, for the worst bound and the worst reduced cost,
 * which share one rule for keeping the largest.
 */
#include "optim/sparse_qp/program_summary.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {

MatrixStatistics describe_matrix(const Program& p, const RowKind kind[])
{
    // With an infinity of 1e20, a bound of 9e19 or more in size counts as none.
    const double big = 0.9 * p.infinity;
    MatrixStatistics matrix;
    for (Integer j = 0; j < p.a.variables(); ++j) {
        const bool is_column = j < p.a.n;
        BoundKinds& kinds = is_column ? matrix.columns : matrix.rows;
        const double lower = p.lower[j], upper = p.upper[j];
        const bool no_lower = lower <= -big, no_upper = upper >= big;
        // A column is normal only with one bound, at zero; a row with any single bound. So x >= 5
        // alone makes a column bounded, but a row normal.
        if (lower == upper) ++kinds.fixed;
        else if (no_lower && no_upper) ++kinds.free;
        else if (is_column ? (lower == 0.0 && no_upper) || (no_lower && upper == 0.0) : no_lower || no_upper)
            ++kinds.normal;
        else ++kinds.bounded;
    }
    matrix.elements = p.a.elements();
    const auto meet = [](double size, double& smallest, double& largest) {
        largest = std::max(largest, size);
        smallest = std::min(smallest, size);
    };
    matrix.smallest = matrix.smallest_cost = HUGE_VAL;
    for (Integer j = 0; j < p.a.n; ++j) {
        if (p.lower[j] == p.upper[j]) continue;
        for (Integer k = p.a.start[j]; k < p.a.start[j + 1]; ++k) {
            const double size = std::fabs(p.a.value[k]);
            // The objective is numbered among all variables: with 5 columns, number 7 is row 2.
            // This test precedes the one of the row's kind, so costs count even in a free row.
            if (p.a.row[k] == p.objective - p.a.n) {
                if (size == 0.0) continue;
                ++matrix.costs;
                meet(size, matrix.smallest_cost, matrix.largest_cost);
            } else if (kind[p.a.row[k]] != RowKind::free) {
                meet(size, matrix.smallest, matrix.largest);
            }
        }
    }
    // Where no element was met, the starting value must not pass for a size.
    for (double* const smallest : {&matrix.smallest, &matrix.smallest_cost})
        if (*smallest == HUGE_VAL) *smallest = 0.0;
    return matrix;
}

namespace {

void note(Violation& worst, Integer j, double size)
{
    // The strict comparison keeps the first of equal ones, and passes over a NaN.
    if (size > worst.size) worst = {j + 1, size};
}

}  // namespace

Violation worst_bound(Integer count, const double x[], const double lower[], const double upper[])
{
    Violation worst;
    for (Integer j = 0; j < count; ++j) note(worst, j, std::max(lower[j] - x[j], x[j] - upper[j]));
    return worst;
}

Violation worst_reduced_cost(Integer count, Integer skipped, const double x[], const double lower[],
                             const double upper[], const double reduced_costs[])
{
    Violation worst;
    for (Integer j = 0; j < count; ++j) {
        if (j == skipped || !(lower[j] < upper[j])) continue;
        const double d = reduced_costs[j];
        // At its lower bound a variable can only rise, which gains if d < 0: d = -3 counts as 3, d
        // = 3 as -3.
        note(worst, j, x[j] <= lower[j] ? -d : x[j] >= upper[j] ? d : std::fabs(d));
    }
    return worst;
}

NormsAndViolations describe_solution(const Program& p, const double x[], const double lower[], const double upper[],
                                     const double duals[], const double reduced_costs[])
{
    NormsAndViolations found;
    found.bounds = worst_bound(p.a.variables(), x, lower, upper);
    found.reduced_costs = worst_reduced_cost(p.a.variables(), p.objective, x, lower, upper, reduced_costs);
    for (Integer j = 0; j < p.a.variables(); ++j) found.x += std::fabs(x[j]);
    for (Integer i = 0; i < p.a.m; ++i) found.duals += std::fabs(duals[i]);
    found.x /= std::sqrt(1.0 * p.a.variables());
    // Without rows the quotient is 0 / 0; std::max then keeps its first argument, 1.
    found.duals = std::max(1.0, found.duals / std::sqrt(1.0 * p.a.m));
    return found;
}

}  // namespace xel::optim::sparse
