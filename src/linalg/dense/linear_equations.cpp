/*
 * Drives the LU factorisation, the solution and the inversion of square systems, and passes codes
 * upwards instead of reporting them. Each level adds a step to the one below: factors, then a
 * judgement of their quality, then a solution or an inverse. Refinement works apart from these,
 * with factors its caller already has, handing the common iteration a function that solves with
 * them.
 */
#include "linalg/dense/linear_equations.hpp"

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/dense/singularity.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/lu.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/spread_matrix.hpp"

namespace xel {

template <class T>
Integer factorise_general(Integer n, const MatrixView<T>& a, Integer pivots[])
{
    const Workspace<typename RowSizes<T>::Row> rows(n);
    if (!rows) return XE_ALLOC_FAIL;
    RowSizes<T> sizes(rows);
    // The sizes are measured before any elimination, and a nonzero result from that ends the work
    // as singular with a not yet factorised.
    return sizes.measure(n, n, a) == 0 && factorise_lu(n, n, a, sizes, pivots) == 0 ? XE_NOERROR : XE_SINGULAR;
}

template <class T>
Integer factorise_regular(Integer n, const MatrixView<T>& a, Integer pivots[])
{
    const Integer outcome = factorise_general(n, a, pivots);
    return outcome == XE_NOERROR ? judge_factors<T>(n, a) : outcome;
}

template <class T>
Integer solve_general(Integer n, Integer columns, const MatrixView<T>& a, const MatrixView<T>& b)
{
    // The pivots don't outlive this call, so the factors left in a can't serve for another
    // solution.
    const Workspace<Integer> pivots(n);
    if (!pivots) return XE_ALLOC_FAIL;
    const Integer outcome = factorise_regular(n, a, pivots);
    if (outcome == XE_NOERROR) solve_lu<T, Integer>(NoTranspose, n, columns, a, pivots, b);
    return outcome;
}

Integer invert_general(Integer n, const MatrixView<double>& a, const MatrixView<double>& given_inverse)
{
    const Workspace<Integer> pivots(n);
    if (!pivots) return XE_ALLOC_FAIL;
    const SpreadMatrix<double> spread(n, n, given_inverse);
    const MatrixView<double>& inverse = spread.view();
    const Integer outcome = factorise_regular(n, a, pivots);
    if (outcome != XE_NOERROR) return outcome;

    // The inverse as the product U^-1 L^-1 P.
    fill_region(lower_triangle, n, n, 0.0, 1.0, inverse.first, inverse.down);
    // Together with the fill before it, this makes a complete unit upper triangle U; the diagonal
    // of a belongs to L and must not be copied.
    copy_region(above_diagonal, n, n, a.first, a.down, inverse.first, inverse.down);
    // The transpose of U is a unit lower triangle, so inverting that view leaves U^-1 in place.
    invert_lower_triangle(n, inverse.transposed(), UnitTriangular);
    // Solving X L = U^-1 from the right gives U^-1 L^-1 without forming L^-1.
    triangular_matrix_solve<double>(RightSide, {a, LowerTriangle, NoTranspose, NotUnitTriangular}, n, n, 1.0, inverse);
    // Rows of the transposed view are columns of the inverse. P multiplies from the right, so its
    // exchanges are undone last first: for n = 3, that of step 3 comes before those of steps 2 and
    // 1.
    exchange_rows<double, Integer>(0, n, pivots.data(), n, inverse.transposed(), BackwardSequence);

    // The inverse of a tiny matrix may be out of range.
    bool finite = true;
    for_each_element(n, n, inverse, [&](double x) { finite = finite && is_finite(x); });
    return finite ? XE_NOERROR : XE_SINGULAR;
}

Integer refine_general(const RefinedSystem& system, const MatrixView<const double>& factors, const Integer pivots[],
                       Integer& passes)
{
    const auto solve = [&](TransposeOption trans, Integer columns, const MatrixView<double>& b) {
        solve_lu<double, Integer>(trans, system.n, columns, factors, pivots, b);
    };
    return refine(system, solve, passes);
}

Integer refine_definite(const RefinedSystem& system, const double reciprocals[], Integer& passes)
{
    // The option is ignored because a symmetric matrix is its own transpose.
    const auto solve = [&](TransposeOption, Integer columns, const MatrixView<double>& b) {
        solve_beside<double>(LowerTriangle, system.a.at, reciprocals, system.n, columns, b);
    };
    return refine(system, solve, passes);
}

// The templates are defined only in this source, so another element type needs its own lines here
// to link.
template Integer factorise_general(Integer, const MatrixView<double>&, Integer[]);
template Integer factorise_general(Integer, const MatrixView<Complex>&, Integer[]);
template Integer factorise_regular(Integer, const MatrixView<double>&, Integer[]);
template Integer factorise_regular(Integer, const MatrixView<Complex>&, Integer[]);
template Integer solve_general(Integer, Integer, const MatrixView<double>&, const MatrixView<double>&);
template Integer solve_general(Integer, Integer, const MatrixView<Complex>&, const MatrixView<Complex>&);

}  // namespace xel
