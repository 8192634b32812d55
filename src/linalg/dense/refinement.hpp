// Iterative refinement: solutions of A X = B that are right to the last digits, although the factors of A are not.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/residuals.hpp"
#include "linalg/dense/singularity.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

struct RefinedSystem {
    Integer n, columns;
    SquareMatrix a;
    MatrixView<const double> b;
    MatrixView<double> x;
    MatrixView<double> r;  // corrections, and then the residuals that they leave
};

// Adds the corrections to X. Returns the largest one in relation to the largest element of its column; a NaN comes
// through.
inline double correct(const RefinedSystem& system)
{
    double worst = 0.0;
    for (Integer j = 0; j < system.columns; ++j) {
        const Strided<double> x(&system.x(0, j), system.x.down), correction(&system.r(0, j), system.r.down);
        walk<double, double>(system.n, x, correction, [](double& a, double& b) { a += b; });
        const double size = extremes(system.n, correction).largest;
        const double ratio = size == 0.0 ? 0.0 : size / extremes(system.n, x).largest;
        worst = larger(worst, ratio);
    }
    return worst;
}

// Solves and corrects until the corrections vanish in the rounding errors of X. Returns false when they don't become
// half as large from one pass to the next, because A is too ill-conditioned.
template <class Solve>
bool converges(const RefinedSystem& system, Solve solve, Integer& passes)
{
    for (Integer i = 0; i < system.n; ++i)
        for (Integer j = 0; j < system.columns; ++j) {
            system.x(i, j) = 0.0;
            system.r(i, j) = system.b(i, j);
        }
    double previous = 2.0;
    for (passes = 1;; ++passes) {
        solve(NoTranspose, system.columns, system.r);
        const double worst = correct(system);
        find_residuals(system.a, system.n, system.columns, system.b, system.x, system.r);
        if (!(worst <= 0.5 * previous)) return false;
        if (worst <= 2.0 * precision) return true;
        previous = worst;
    }
}

// A singular system may have solutions, and the refinement finds one of them as if nothing were wrong. But the solution
// x for a right-hand side that has nothing to do with A is then nearly in the null space of A, and such a y in that of
// A': y' A x is no more than what rounding errors in the elements of A can amount to there, whatever the units of its
// rows and columns. work has 2 n elements.
template <class Solve>
bool is_singular(const SquareMatrix& a, Integer n, Solve solve, double* work)
{
    const auto size = [&](Integer i, Integer j) { return std::fabs(a.symmetric && j < i ? a.at(j, i) : a.at(i, j)); };
    double *const x = work, *const y = work + n;
    std::fill_n(y, n, 0.0);
    for (Integer i = 0; i < n; ++i) {
        double row = 0.0;
        for (Integer j = 0; j < n; ++j) row += size(i, j);
        for (Integer j = 0; j < n; ++j) y[j] += size(i, j) / row;
        x[i] = row * irregular_number(i);
    }
    solve(NoTranspose, 1, {x, 1});
    double product = 0.0, errors = 0.0;
    for (Integer j = 0; j < n; ++j) {
        // A' y has the signs of x, so that nothing cancels in the product.
        y[j] = std::copysign(y[j], x[j]);
        product += y[j] * x[j];
    }
    solve(Transpose, 1, {y, 1});
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) errors += std::fabs(y[i] * size(i, j) * x[j]);
    // Singular matrices come to less than one rounding error in each element, and to hardly 2 where they were computed;
    // the Hilbert matrix of order 12 comes to more in any units.
    return !(product >= 2.0 * precision * errors);
}

// Finds X. solve(trans, columns, b) replaces b by the solution that the factors of A give, or those of A'. Returns
// XE_NOERROR, XE_ITER_FAIL_CONV or XE_ALLOC_FAIL.
template <class Solve>
Integer refine(const RefinedSystem& system, Solve solve, Integer& passes)
{
    const Workspace<double> work(system.n, 2);
    if (!work) return XE_ALLOC_FAIL;
    return converges(system, solve, passes) && !is_singular(system.a, system.n, solve, work) ? XE_NOERROR
                                                                                             : XE_ITER_FAIL_CONV;
}

}  // namespace xel
