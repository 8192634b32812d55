/* Exponential, cosine and sine integrals. */
#ifndef XEL_S13_H
#define XEL_S13_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* E1(x), the integral of e^-t / t from x to infinity; 0 from 708.3 on. Refuses x <= 0 (XE_REAL_ARG_LE, returns 0). */
XEL_API double s13aac(double x, XelError* fail);

/* Ci(x) = gamma + ln x + the integral of (cos t - 1) / t from 0 to x, gamma being Euler's constant; 0 from 1e16 on.
   Refuses x <= 0 (XE_REAL_ARG_LE, returns 0). */
XEL_API double s13acc(double x, XelError* fail);

/* Si(x), the integral of sin t / t from 0 to x. */
XEL_API double s13adc(double x);

#ifdef __cplusplus
}
#endif

#endif
