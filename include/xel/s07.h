/* The tangent. */
#ifndef XEL_S07_H
#define XEL_S07_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* tan x. Refuses |x| > 1e10 (XE_REAL_ARG_GT, returns 0) and x within 1e-14 |x| of a pole (XE_FUN_INF, returns
   1e14/|x| with the sign of the tangent). */
XEL_API double s07aac(double x, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
