/* Inverse hyperbolic functions. */
#ifndef XEL_S11_H
#define XEL_S11_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* artanh x. Refuses |x| >= 1 (XE_REAL_ARG_GE, returns 0). */
XEL_API double s11aac(double x, XelError* fail);

/* arsinh x */
XEL_API double s11abc(double x);

/* arcosh x. Refuses x < 1 (XE_REAL_ARG_LT, returns 0). */
XEL_API double s11acc(double x, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
