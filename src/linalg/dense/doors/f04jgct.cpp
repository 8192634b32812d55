// f04jgc, f04jgz: a least-squares solution by A = Q R, and by singular values where A is ill-conditioned.
#include "linalg/dense/least_squares.hpp"
#include "xel/f04.h"
#include "xel/internal/f04.h"

// f04jgc factorises and solves in one call, while f04jgz solves from factors found earlier. Both
// leave the choice between R and singular values to a flag: f04jgc reports it in *svd, and f04jgz
// takes it as svd.
void f04jgc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, Boolean* svd, double* sigma,
            Integer* irank, double work[], Integer, XelError* fail)
{
    const xel::Report report("f04jgc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, "n", n) || !report.spans("tda", tda, "n", n)) return;

    // The first n elements of work receive the singular values. The rest is scratch, and work[n]
    // finally holds the iterations less one or the condition.
    double *const values = work, *const rest = work + n;
    const xel::LeastSquaresOutcome outcome = xel::solve_least_squares(m, n, {a, tda}, b, tol, values, rest);
    *svd = outcome.decomposed;
    if (!xel::has_converged(report.errnum(outcome.left), outcome, n)) return;

    *irank = outcome.rank;
    *sigma = outcome.standard_error;
    rest[0] = outcome.decomposed ? outcome.iterations - 1 : outcome.condition;
    // Tested last, so *irank, *sigma and work[n] are already set when this error is told.
    if (!outcome.in_range) return report.error<XE_OVERFLOW_LIKELY>();
    xel::tell_solution(report, n, b, *sigma, values[0]);
}

// *ind ends as 1 for refused sizes, 2 where solve_factorised fails, and 0 on success; *sigma is
// set in the last two cases.
void f04jgz(Integer m, Integer n, Boolean svd, Integer irank, const double c[], const double a[], Integer tda,
            const double sv[], double x[], double* sigma, double work[], Integer* ind)
{
    *ind = 1;
    if (n > m || n < 1 || irank < 0 || irank > n || tda < n) return;
    *sigma = xel::standard_error(m, irank, c);
    *ind = xel::solve_factorised(n, {{}, svd != 0, irank}, {a, tda}, sv, c, x, work) ? 0 : 2;
}
