/* Modified Bessel functions. */
#ifndef XEL_S18_H
#define XEL_S18_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Of a real argument ---- */

/* K0(x), K1(x) and, scaled, e^x K0(x), e^x K1(x). They refuse x <= 0 (XE_REAL_ARG_LE, return 0); the two of order 1
   refuse x <= 2.23e-308 as well (XE_REAL_ARG_TOO_SMALL, return 1/2.23e-308). K0 and K1 are 0 from 705.1 on. */
XEL_API double s18acc(double x, XelError* fail);
XEL_API double s18adc(double x, XelError* fail);
XEL_API double s18ccc(double x, XelError* fail);
XEL_API double s18cdc(double x, XelError* fail);

/* I0(x), I1(x). They refuse |x| > 711.6 (XE_REAL_ARG_GT, return 1.7e307). */
XEL_API double s18aec(double x, XelError* fail);
XEL_API double s18afc(double x, XelError* fail);

/* Scaled, for every x: e^-|x| I0(x), e^-|x| I1(x). */
XEL_API double s18cec(double x);
XEL_API double s18cfc(double x);

/* ---- Of fractional order ----

   They report XE_OVERFLOW_LIKELY; XW_SOME_PRECISION_LOSS for |x| > 32768, with results; and XE_TOTAL_PRECISION_LOSS for
   |x| > 1.07e9. The functions that return a value return 0 on an error. */

/* e^-x I(x), e^x K(x), I(x), K(x) of order nu/4, nu = -3, -2, -1, 1, 2 or 3 (else XE_INT). K refuses x <= 0 (XE_REAL),
   I x < 0, and x = 0 for a negative order (XE_REAL_INT). */
XEL_API double s18ecc(double x, Integer nu, XelError* fail);
XEL_API double s18edc(double x, Integer nu, XelError* fail);
XEL_API double s18eec(double x, Integer nu, XelError* fail);
XEL_API double s18efc(double x, Integer nu, XelError* fail);

/* b[n] = K(x) (s18egc) or e^x K(x) (s18ehc) of order ia/ja + n, n = 0 .. nl. Refuse x <= 0 (XE_REAL), nl outside 0 ..
   100 (XE_INT) and other fractions than 0/1, 1/2, 1/3, 1/4, 2/3 and 3/4 (XE_INT_2). Where the orders get too large for
   a number, those before hold their values. */
XEL_API void s18egc(double x, Integer ia, Integer ja, Integer nl, double b[], XelError* fail);
XEL_API void s18ehc(double x, Integer ia, Integer ja, Integer nl, double b[], XelError* fail);

/* b[n] = I(x) (s18ejc) or J(x) (s18ekc) of order a + n, n = 0 .. nl, or a - n, n = 0 .. -nl for nl < 0. For x < 0 they
   are complex: the values above the cut. Refuse a outside 0 <= a < 1 (XE_REAL), |nl| > 101 (XE_INT), and x = 0 with nl
   < 0 (XE_REAL_INT). Where a member overflows, those before hold their values. */
XEL_API void s18ejc(double x, double a, Integer nl, Complex b[], XelError* fail);
XEL_API void s18ekc(double x, double a, Integer nl, Complex b[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
