/* The functions that the robust estimates of xel/g07.h are made of. */
#ifndef XEL_INTERNAL_G07_H
#define XEL_INTERNAL_G07_H

#include "xel/g07.h"

#ifdef __cplusplus
extern "C" {
#endif

/* psi(t) and chi(t). selector, whose sign doesn't count for psi: 1 Huber, 2 Hampel, 3 Andrews, 4 Tukey, others least
   squares. */
XEL_API double g07dbx(double t, Integer selector, double c, double h1, double h2, double h3);
XEL_API double g07dby(double t, Integer selector, double d);

/* The mean of a chi bounded at d for a standard normal variable. */
XEL_API void g07dbz(double d, double* beta);

#ifdef __cplusplus
}
#endif

#endif
