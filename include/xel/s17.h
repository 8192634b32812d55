/* Bessel and Airy functions. */
#ifndef XEL_S17_H
#define XEL_S17_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Y0(x), Y1(x). They refuse x <= 0 (XE_REAL_ARG_LE, return 0) and x > 1e16 (XE_REAL_ARG_GT, return sqrt(2/(pi x)));
   Y1 refuses x <= 2.23e-308 as well (XE_REAL_ARG_TOO_SMALL, returns -2/(pi 2.23e-308)). */
XEL_API double s17acc(double x, XelError* fail);
XEL_API double s17adc(double x, XelError* fail);

/* J0(x), J1(x). They refuse |x| > 1e16 (XE_REAL_ARG_GT, return sqrt(2/(pi |x|))). */
XEL_API double s17aec(double x, XelError* fail);
XEL_API double s17afc(double x, XelError* fail);

/* Ai(x), Bi(x), Ai'(x), Bi'(x). They return 0 for x out of range: above 103.8 for Ai and 104.1 for the others
   (XE_REAL_ARG_GT), below -5.6e10 for Ai and Bi and -1.8e9 for their derivatives (XE_REAL_ARG_LT). */
XEL_API double s17agc(double x, XelError* fail);
XEL_API double s17ahc(double x, XelError* fail);
XEL_API double s17ajc(double x, XelError* fail);
XEL_API double s17akc(double x, XelError* fail);

/* The first n zeros x[0 .. n-1] >= 0, increasing, of a Bessel function of order a, to the relative accuracy rel: of J
   (mode 1), Y (2), J' (3) or Y' (4). Those of J0' begin with 0. Refuses a outside 0 .. 100000 and rel <= 0 (XE_REAL),
   n < 1 and other modes (XE_INT), and leaves x alone then. */
XEL_API void s17alc(double a, Integer n, Integer mode, double rel, double x[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
