/* Vector and matrix kernels on row-major arrays.

   Matrices are passed as a pointer and a trailing dimension (tda), the distance between rows, at least the number of
   columns stored. A vector has an increment (incx), the distance between elements; with a negative one it is walked
   from its far end. A matrix kernel given an illegal argument reports its position on standard error and returns
   without computing. Results are the same bits on every machine. */
#ifndef XEL_F06_H
#define XEL_F06_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Vectors, rotations and reflections ---- */

/* ---- Matrix and vector ---- */

/* ---- Matrix and matrix ---- */

/* ---- Copies, permutations, norms, rotation sequences and QR updates ---- */

#ifdef __cplusplus
}
#endif

#endif
