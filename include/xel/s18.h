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

#ifdef __cplusplus
}
#endif

#endif
