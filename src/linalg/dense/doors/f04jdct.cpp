// f04jdc: the shortest least-squares solution of A x = b for a matrix with at most as many rows as columns.
#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/dense/least_squares.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "linalg/dense/products_in_place.hpp"
#include "linalg/dense/rq_factorisation.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "xel/f04.h"

void f04jdc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, double* sigma, Integer* irank,
            XelError* fail)
{
    const xel::Report report("f04jdc", fail);
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, "m", m) || !report.spans("tda", tda, "n", n)) return;
    double *r, *sv, *work, *x, *copy;
    const xel::WorkArrays memory(xel::array(r, m, m), xel::array(sv, m), xel::array(work, m), xel::array(x, n),
                                 xel::array(copy, xel::lines_at_once, m));
    if (!memory) return report.out_of_memory();

    // A = R P', where the rows of P' take the place of A.
    xel::factorise_rq<double>(m, n, a, tda, work);
    xel::copy_region(xel::upper_triangle, m, m, a, tda, r, m);
    if (!xel::form_rq_rows<double>(m, n, m, a, tda, work)) return report.out_of_memory();

    // For a matrix of full rank, R gives a solution with the digits that singular values lose when the rows differ much
    // in size.
    std::copy_n(b, m, work);
    xel::triangular_solve<double>(NoTranspose, NotUnitTriangular,
                                  xel::full_triangle<const double>(UpperTriangle, m, r, m), work);
    std::fill_n(x, n, 0.0);
    xel::general_product<double>(Transpose, xel::full_matrix<const double>(m, n, a, tda), 1.0, work, 0.0, x);

    const xel::BidiagonalOutcome outcome = xel::triangular_svd<double>(m, r, m, {1, {b, 1}}, {}, sv, true, work);
    if (!xel::has_converged(report, outcome, n)) return;
    xel::multiply_from_left<double>(m, n, {a, tda}, {r, m}, copy);
    *irank = xel::numerical_rank(m, sv, tol);
    *sigma = xel::standard_error(m, *irank, b);
    if (*irank == m) std::copy_n(x, n, b);
    else xel::solve_by_singular_values(n, *irank, sv, b, a, tda, b, work);
    xel::tell_solution(report, n, b, *sigma, sv[0]);
}
