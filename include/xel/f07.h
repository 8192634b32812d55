/* Factorisations at kernel level that applications call too: Cholesky. */
#ifndef XEL_F07_H
#define XEL_F07_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Factorises a symmetric positive-definite matrix of order n: A = U' U for the UpperTriangle, A = L L' for the
   LowerTriangle. The factor takes the place of that triangle in the row-major array a, whose rows are lda apart (at
   least 1 and n); the other triangle isn't touched. info: 0; k, the leading minor of order k is not positive, which
   rounding errors may hide; -k, argument k was refused, which is reported on standard error. */
XEL_API void f07fdc(TriangleOption uplo, Integer n, double a[], Integer lda, Integer* info);

#ifdef __cplusplus
}
#endif

#endif
