/* Gamma, polygamma and incomplete gamma functions. */
#ifndef XEL_S14_H
#define XEL_S14_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Gamma(x). Refuses
   |x| > 170 (XE_REAL_ARG_GT, returns 4.3e304; XE_REAL_ARG_LT, returns 0),
   |x| < 2.23e-308 (XE_REAL_ARG_TOO_SMALL, returns 1/2.23e-308 with the sign of x) and
   negative integers (XE_REAL_ARG_NEG_INT, returns 4.3e304). */
XEL_API double s14aac(double x, XelError* fail);

/* ln Gamma(x). Refuses x <= 0 (XE_REAL_ARG_LE, returns 0) and x > 2.55e305 (XE_REAL_ARG_GT, returns 1.79e308). */
XEL_API double s14abc(double x, XelError* fail);

/* The k-th derivative of psi(x) = Gamma'(x) / Gamma(x), psi itself for k = 0. Refuses k outside 0 .. 6 (XE_INT), x = 0,
   -1, -2, ... or less than 1.1e-16 below 0 (XE_REAL), and x > 0 whose power k + 1 leaves the range of numbers
   (XE_UNDERFLOW_LIKELY, XE_OVERFLOW_LIKELY); it returns 0 then. */
XEL_API double s14aec(double x, Integer k, XelError* fail);

/* The derivative of psi as by s14aec, for complex z and k from 0 to 4. Refuses the real z that s14aec refuses
   (XE_COMPLEX), and z whose result is too large for a number (XE_OVERFLOW_LIKELY). */
XEL_API Complex s14afc(Complex z, Integer k, XelError* fail);

/* The incomplete gamma ratios P(a, x), the integral of t^(a-1) e^-t from 0 to x over Gamma(a), and Q = 1 - P. tol: the
   relative accuracy wanted of the smaller one; the machine precision is used for a value below it or above 1.
   With n degrees of freedom chi-square exceeds x with the probability Q(n/2, x/2); a Poisson variable of mean x is at
   most n with the probability Q(n + 1, x). Refuses a <= 0 (XE_REAL_ARG_LE) and x < 0 (XE_REAL_ARG_LT), with P = Q = 0,
   as for XE_ALG_NOT_CONV. */
XEL_API void s14bac(double a, double x, double tol, double* p, double* q, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
