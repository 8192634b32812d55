// f04jgc, f04jgz: a least-squares solution by A = Q R, and by singular values where A is ill-conditioned.
#include "linalg/dense/guarded_arithmetic.hpp"
#include "linalg/dense/least_squares.hpp"
#include "xel/f04.h"
#include "xel/internal/f04.h"

namespace {

// a holds R, or the right singular vectors. False: x is out of range.
bool solve(Integer m, Integer n, bool decomposed, Integer rank, const double c[], const double a[], Integer tda,
           const double sv[], double x[], double* sigma, double work[])
{
    *sigma = xel::standard_error(m, rank, c);
    if (!decomposed) return xel::solve_guarded(n, {a, tda}, c, x) == 0;
    xel::solve_by_singular_values(n, rank, sv, c, a, tda, x, work);
    return true;
}

}  // namespace

void f04jgc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, Boolean* svd, double* sigma,
            Integer* irank, double work[], Integer, XelError* fail)
{
    const xel::Report report("f04jgc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("m", m, "n", n) || !report.spans("tda", tda, "n", n)) return;

    // The singular values take the place of the reflections' scalars, and their vectors that of R.
    double *const values = work, *const rest = work + n;
    const xel::FactorOutcome outcome =
        xel::factorise_by_need({m, n, {a, tda}, values, b, tol, values, {}, {true, a, tda}, rest}, false);
    *svd = outcome.decomposed;
    if (!xel::has_converged(report.errnum(outcome.left), outcome, n)) return;

    *irank = outcome.rank;
    const bool in_range = solve(m, n, outcome.decomposed, outcome.rank, b, a, tda, values, b, sigma, rest);
    rest[0] = outcome.decomposed ? outcome.iterations - 1 : outcome.condition;
    if (!in_range) return report.error<XE_OVERFLOW_LIKELY>();
    xel::tell_solution(report, n, b, *sigma, values[0]);
}

void f04jgz(Integer m, Integer n, Boolean svd, Integer irank, const double c[], const double a[], Integer tda,
            const double sv[], double x[], double* sigma, double work[], Integer* ind)
{
    *ind = 1;
    if (n > m || n < 1 || irank < 0 || irank > n || tda < n) return;
    *ind = solve(m, n, svd, irank, c, a, tda, sv, x, sigma, work) ? 0 : 2;
}
