// f04jac: the shortest least-squares solution of A x = b for a matrix with at least as many rows as columns.
#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/dense/least_squares.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "xel/f04.h"

void f04jac(Integer m, Integer n, double a[], Integer tda, double b[], double tol, double* sigma, Integer* irank,
            XelError* fail)
{
    const xel::Report report("f04jac", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, "n", n) || !report.spans("tda", tda, "n", n)) return;
    double *sv, *work, *x;
    const xel::WorkArrays memory(xel::array(sv, n), xel::array(work, n), xel::array(x, n));
    if (!memory) return report.out_of_memory();

    const xel::MatrixView<double> r{a, tda};
    const xel::RightHandSides<double> right{1, {b, 1}};
    xel::factorise_by_reflections<double>(m, n, r, work);
    if (!xel::multiply_by_reflections<double>(Transpose, {m, n, r, work}, 1, right.b)) return report.out_of_memory();

    // For a matrix of full rank, R gives a solution with the digits that singular values lose when the columns differ
    // much in size.
    std::copy_n(b, n, x);
    xel::triangular_solve<double>(NoTranspose, NotUnitTriangular,
                                  xel::full_triangle<const double>(UpperTriangle, n, a, tda), x);

    const xel::BidiagonalOutcome outcome = xel::triangular_svd<double>(n, a, tda, right, {}, sv, true, work);
    if (!xel::has_converged(report, outcome, n)) return;
    *irank = xel::numerical_rank(n, sv, tol);
    *sigma = xel::standard_error(m, *irank, b);
    if (*irank == n) std::copy_n(x, n, b);
    else xel::solve_by_singular_values(n, *irank, sv, b, a, tda, b, work);
    xel::tell_solution(report, n, b, *sigma, sv[0]);
}
