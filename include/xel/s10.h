/* Hyperbolic functions. */
#ifndef XEL_S10_H
#define XEL_S10_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* tanh x */
XEL_API double s10aac(double x);

/* sinh x and cosh x. They refuse |x| > 708 (XE_REAL_ARG_GT) and return their value at 708, with the sign of x for
   sinh. */
XEL_API double s10abc(double x, XelError* fail);
XEL_API double s10acc(double x, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
