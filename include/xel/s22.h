/* Legendre functions. */
#ifndef XEL_S22_H
#define XEL_S22_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The associated Legendre functions of the first kind of the order m and the degrees 0 .. nl at x, |x| <= 1 (for a
   computed cosine pass fmin(1, fmax(-1, x))), without the factor (-1)^m: as they are (mode 1), or divided by their norm
   over -1 .. 1 (mode 2). p[0 .. nl]: those below the degree |m| are 0. nl may be up to 100 for m = 0, else nl + |m| up
   to 55 and |m| up to 27. Refuses other arguments (XE_REAL for x, XE_INT and XE_INT_2 for the others) and leaves p
   alone then. */
XEL_API void s22aac(Integer mode, double x, Integer m, Integer nl, double p[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
