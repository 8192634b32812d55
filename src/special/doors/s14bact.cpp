// s14bac: the incomplete gamma ratios P(a, x) and Q(a, x).
#include "frame/report.hpp"
#include "special/incomplete_gamma.hpp"
#include "xel/s14.h"

using namespace xel::special;

// Both ratios are set to 0 first and filled in only after convergence, so every failure leaves
// them at 0.
void s14bac(double a, double x, double tol, double* p, double* q, XelError* fail)
{
    const xel::Report report("s14bac", fail);
    *p = *q = 0.0;
    if (a <= 0.0) return report.error<XE_REAL_ARG_LE>("a", "0.0", "a", a);
    if (x < 0.0) return report.error<XE_REAL_ARG_LT>("x", "0.0", "x", x);

    // A tolerance outside its range is replaced without an error: 0, 2 and NaN all become the
    // machine precision, while 1e-6 is kept.
    const GammaRatios ratios = incomplete_gamma(a, x, tol > xel::precision && tol <= 1.0 ? tol : xel::precision);
    if (!ratios.converged) return report.error<XE_ALG_NOT_CONV>(Integer{most_gamma_terms});

    *p = ratios.p;
    *q = ratios.q;
    report.success();
}
