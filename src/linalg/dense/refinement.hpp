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
        solve(system.columns, system.r);
        const double worst = correct(system);
        find_residuals(system.a, system.n, system.columns, system.b, system.x, system.r);
        if (!(worst <= 0.5 * previous)) return false;
        if (worst <= 2.0 * precision) return true;
        previous = worst;
    }
}

// A singular system may have solutions, and the refinement finds one of them as if nothing were wrong. With a
// right-hand side that has nothing to do with A there is none, and the first correction is as large as what it
// corrects. work has 3 n elements.
template <class Solve>
bool is_singular(const SquareMatrix& a, Integer n, Solve solve, double* work)
{
    const MatrixView<double> b{work, 1}, x{work + n, 1}, r{work + 2 * std::ptrdiff_t{n}, 1};
    for (Integer i = 0; i < n; ++i) {
        // Irregular numbers of the size of their rows.
        const double size = std::max(extremes(a.symmetric ? i : 0, column(a.at, 0, i)).largest,
                                     extremes(n - (a.symmetric ? i : 0), &a.at(i, a.symmetric ? i : 0)).largest);
        b(i, 0) = x(i, 0) = size * irregular_number(i);
    }
    solve(1, x);
    find_residuals(a, n, 1, b, x, r);
    solve(1, r);
    return extremes(n, r.first).largest > 0.5 * extremes(n, x.first).largest;
}

// Finds X. solve(columns, b) replaces b by the solution that the factors of A give. Returns XE_NOERROR,
// XE_ITER_FAIL_CONV or XE_ALLOC_FAIL.
template <class Solve>
Integer refine(const RefinedSystem& system, Solve solve, Integer& passes)
{
    const Workspace<double> work(system.n, 3);
    if (!work) return XE_ALLOC_FAIL;
    return converges(system, solve, passes) && !is_singular(system.a, system.n, solve, work) ? XE_NOERROR
                                                                                             : XE_ITER_FAIL_CONV;
}

}  // namespace xel
