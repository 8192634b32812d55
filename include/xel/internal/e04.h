/* The workers under the optimisers. They check nothing and report nothing. */
#ifndef XEL_INTERNAL_E04_H
#define XEL_INTERNAL_E04_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Checks of derivatives ---- */

/* a and b := the two directions of n elements along which derivatives are checked. They are the same at each call,
   orthogonal, and b has no zero element; a is zero for n = 1. */
XEL_API void e04hcz(Integer n, double a[], double b[]);

/* g := the gradient 2 J' f of the sum of squares f' f, where J, m by n with rows tdfjac apart, is the Jacobian of f. */
XEL_API void e04hez(Integer m, Integer n, const double f[], const double fjac[], Integer tdfjac, double g[]);

#ifdef __cplusplus
}
#endif

#endif
