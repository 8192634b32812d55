/* The logarithm near 1. */
#ifndef XEL_S01_H
#define XEL_S01_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ln(1 + x), accurate for small x. Refuses x <= -1 (XE_REAL_ARG_LE, returns 0). */
XEL_API double s01bac(double x, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
