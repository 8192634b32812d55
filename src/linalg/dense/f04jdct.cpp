// f04jdc: the shortest least-squares solution of A x = b for a matrix with at most as many rows as columns.
#include "frame/workspace.hpp"
#include "linalg/dense/least_squares.hpp"
#include "linalg/dense/numerical_rank.hpp"
#include "xel/f04.h"

void f04jdc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, double* sigma, Integer* irank,
            XelError* fail)
{
    const xel::Report report("f04jdc", fail);
    if (!report.at_least("m", m, 1) || !report.spans("n", n, "m", m) || !report.spans("tda", tda, "n", n)) return;
    const xel::Workspace<double> sv(m), work(m);
    if (!sv || !work) return report.out_of_memory();

    const xel::BidiagonalOutcome outcome =
        xel::general_svd<double>(m, n, a, tda, {1, {b, 1}}, {}, sv, {true, a, tda}, work);
    if (!xel::has_converged(report, outcome, n)) return;
    *irank = xel::numerical_rank(m, sv, tol);
    *sigma = xel::standard_error(m, *irank, b);
    xel::solve_by_singular_values(n, *irank, sv, b, a, tda, b, work);
    xel::tell_solution(report, n, b, *sigma, sv[0]);
}
