/*
 * Factorises A, applies the reflections to b and then judges whether R alone is good enough to
 * solve with. If it isn't, R is decomposed into singular values, and the solution comes from as
 * many of them as the rank allows. The flag decomposed carries that choice to the solving step,
 * which must read the same array as R or as P'. Arrays are reused throughout, so the order of the
 * steps matters.
 */
#include "linalg/dense/least_squares.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

double standard_error(std::ptrdiff_t m, std::ptrdiff_t rank, const double c[])
{
    if (rank == m) return 0.0;
    ScaledSum squares;
    add_squares(m - rank, c + rank, squares);
    // Dividing inside the root leaves the scale outside, where it isn't squared. For m = 5, rank =
    // 3 and a tail of 3 and 4 the result is sqrt(25 / 2), about 3.54.
    return squares.scale * std::sqrt(squares.sumsq / static_cast<double>(m - rank));
}

void solve_by_singular_values(std::ptrdiff_t n, std::ptrdiff_t rank, const double sv[], const double c[],
                              const double pt[], std::ptrdiff_t tdpt, double x[], double work[])
{
    // The quotients go to work first, because x may be c and is cleared next.
    for (std::ptrdiff_t k = 0; k < rank; ++k) work[k] = c[k] / sv[k];
    std::fill_n(x, n, 0.0);
    general_product<double>(Transpose, {pt, tdpt, rank, n, rank, n}, 1.0, work, 0.0, x);
}

// The condition of R with columns of like lengths. The errors of its elements are relative, and so they don't depend on
// the units of the unknowns. The scaled triangle goes to another place.
static double condition_in_like_units(std::ptrdiff_t n, const MatrixView<const double>& r,
                                      const MatrixView<double>& scaled, double work[])
{
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double largest = 0.0;
        for (std::ptrdiff_t i = 0; i <= j; ++i) largest = std::max(largest, std::fabs(r(i, j)));
        if (!(largest > 0.0 && std::isfinite(largest))) return out_of_range;
        // A power of two brings the largest element into [1, 2), as 12 becomes 1.5 with a shift of
        // -3, and changes no digits unless an element becomes subnormal.
        const int shift = -std::ilogb(largest);
        for (std::ptrdiff_t i = 0; i <= j; ++i) scaled(i, j) = std::scalbn(r(i, j), shift);
    }
    return condition_of_triangle(n, scaled, norm_of_inverse(n, scaled, work));
}

FactorOutcome factorise_by_need(const FactorisedByNeed& problem, bool always_decompose)
{
    const auto& [m, n, a, scalars, b, tolerance, sv, u, p, work, any_units] = problem;
    factorise_by_guarded_reflections(m, n, a, scalars);
    const RightHandSides<double> right{b != nullptr, {b, 1}};
    if (!multiply_by_guarded_reflections(Transpose, {m, n, a, scalars}, right.columns, right.b))
        return {{.out_of_memory = true}};

    if (!always_decompose) {
        const double condition = condition_of_triangle(n, a, norm_of_inverse(n, a, work));
        const double threshold = relative_threshold(tolerance);
        // A condition of 1e6 with a threshold of 1e-10 passes, and the rank is then n. A NaN fails
        // the comparison and goes on to the decomposition.
        if (condition * threshold <= 1.0) return {{}, false, n, condition};
        if (any_units) {
            const Workspace<double> scaled(n, n);
            if (!scaled) return {{.out_of_memory = true}};
            if (condition_in_like_units(n, a, {scaled, n}, work) * threshold <= 1.0) return {{}, false, n, condition};
        }
    }
    MatrixView<double> r = a;
    // When P' is wanted elsewhere, the decomposition works on a copy of R and a keeps its factor;
    // otherwise it works in a itself.
    if (p.wanted && p.vectors != a.first) {
        r = {p.vectors, p.stride};
        copy_region(upper_triangle, n, n, a.first, a.down, r.first, r.down);
    }
    // sv may be the array of the scalars, so the reflections have to be applied to b before this
    // call.
    const BidiagonalOutcome outcome = triangular_svd(n, r.first, r.down, right, u, sv, p.wanted, work);
    return {outcome, true, outcome.success() ? numerical_rank(n, sv, tolerance) : 0};
}

bool solve_factorised(Integer n, const FactorOutcome& factors, const MatrixView<const double>& a, const double sv[],
                      const double c[], double x[], double work[])
{
    if (!factors.decomposed) return solve_guarded(n, a, c, x) == 0;
    solve_by_singular_values(n, factors.rank, sv, c, a.first, a.down, x, work);
    return true;
}

LeastSquaresOutcome solve_least_squares(Integer m, Integer n, const MatrixView<double>& a, double b[], double tolerance,
                                        double sv[], double work[])
{
    // The singular values take the place of the reflections' scalars, and the right singular vectors that of R.
    LeastSquaresOutcome outcome{
        factorise_by_need({m, n, a, sv, b, tolerance, sv, {}, {true, a.first, a.down}, work, true}, false)};
    if (!outcome.success()) return outcome;
    // This must come before the solution: with rank < n, the elements of b from rank to n - 1
    // belong to the residual, and x overwrites them.
    outcome.standard_error = standard_error(m, outcome.rank, b);
    outcome.in_range = solve_factorised(n, outcome, a, sv, b, b, work);
    return outcome;
}

bool has_converged(const Report& report, const BidiagonalOutcome& outcome, Integer n)
{
    if (outcome.out_of_memory) report.out_of_memory();
    else if (outcome.left > 0) report.error<XE_QR_FAIL_CONV>(50 * std::ptrdiff_t{n});
    return outcome.success();
}

void tell_solution(const Report& report, Integer n, const double x[], double standard_error, double largest_value)
{
    if (is_finite(standard_error) && is_finite(largest_value) && all_finite(n, x)) report.success();
    else report.error<XE_OVERFLOW_LIKELY>();
}

}  // namespace xel
