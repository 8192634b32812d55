/* The error function and the normal distribution. */
#ifndef XEL_S15_H
#define XEL_S15_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* P(X <= x) and P(X > x) of the standard normal distribution. */
XEL_API double s15abc(double x);
XEL_API double s15acc(double x);

/* erfc x = 1 - erf x, and erf x = 2 / sqrt(pi) times the integral of e^(-t^2) from 0 to x. */
XEL_API double s15adc(double x);
XEL_API double s15aec(double x);

#ifdef __cplusplus
}
#endif

#endif
