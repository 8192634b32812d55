/* The workers of the gamma functions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_S14_H
#define XEL_INTERNAL_S14_H

#include "xel/s14.h"

#ifdef __cplusplus
extern "C" {
#endif

/* s14aec and s14afc with a failure indicator: 1 for an argument out of range, 2 for underflow (s14aef_f) or overflow
   (s14aff_f), 3 for overflow. */
XEL_API double s14aef_f(double x, Integer k, Integer* ifail);
XEL_API Complex s14aff_f(Complex z, Integer k, Integer* ifail);

/* The scaled derivatives ans[j] = (-1)^(i+1) psi^(i)(x) / i! of orders i = n + j, j = 0 .. m-1, for x > 0. With kode =
   2 instead of 1 order 0 gives ln x - psi(x). ierr: 0; 1 to 4 when x, n, kode or m is out of range; 5 or 6 when the
   power n + m of x leaves the range of numbers at its large or at its small end. ans is left alone then. */
XEL_API void s14acz_f(double x, Integer n, Integer kode, Integer m, double ans[], Integer* ierr);

/* s14acz_f for kode = 1 with a failure indicator: 1 for x, 2 for n, 3 for m, 4 and 5 for the power of x. */
XEL_API void s14adf_f(double x, Integer n, Integer m, double ans[], Integer* ifail);

/* lambda - ln(1 + lambda) */
XEL_API double s14bax(double lambda);

/* The correction series of the uniform expansion of the incomplete gamma ratios in a, as a function of eta, where
   eta^2 / 2 = lambda - ln(1 + lambda) and lambda = (x - a) / a. tol: where the series is cut. */
XEL_API double s14bay(double eta, double a, double tol);

/* The uniform expansion of the incomplete gamma ratios, for a >= 20 and x between 0.7 a and 1.4 a: P(a, x), or Q(a,
   x) when want_p is FALSE. Where the logarithm of the correction is below log_safe, it is left out. */
XEL_API double s14baz(double a, double x, Boolean want_p, double tol, double log_safe);

#ifdef __cplusplus
}
#endif

#endif
