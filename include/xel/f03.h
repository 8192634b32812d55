/* Determinants, and the factorisations that find them (LU, Cholesky).

   The order n is at least 1. When a function refuses an argument, no array has changed.

   A determinant is det_mant * 2^det_exp, so that it always fits: det_exp is a multiple of 4, and det_mant, or the
   larger part of a complex one, lies between 1/16 and 1. */
#ifndef XEL_F03_H
#define XEL_F03_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Replaces a general matrix by its factors, P A = L U: L with its diagonal, and U without its diagonal of ones. In step
   k row k was exchanged with row pivot[k], which counts from 1. f04ajc and f04akc solve with them. XE_SINGULAR: no
   pivot is left, and the determinant is 0; for f03afc, both but for rounding errors. XE_ALLOC_FAIL. */
XEL_API void f03afc(Integer n, double a[], Integer tda, Integer pivot[], double* det_mant, Integer* det_exp,
                    XelError* fail);
XEL_API void f03ahc(Integer n, Complex a[], Integer tda, Integer pivot[], Complex* det_mant, Integer* det_exp,
                    XelError* fail);

/* Factorises the symmetric positive-definite matrix whose upper triangle is in a, A = L L'. What is beneath the
   diagonal of L comes to stand beneath that of a, and diag_inv receives the reciprocals of its diagonal; the upper
   triangle is kept. f04agc solves with them. XE_NOT_POS_DEF; a singular matrix may pass by rounding errors, but not in
   f04asc. */
XEL_API void f03aec(Integer n, double a[], Integer tda, double diag_inv[], double* det_mant, Integer* det_exp,
                    XelError* fail);

/* The determinant of such a matrix as one number; a and diag_inv become as by f03aec. XE_NOT_POS_DEF; XE_DET_OVERFLOW,
   XE_DET_UNDERFLOW: det doesn't fit, and isn't set. */
XEL_API void f03abc(double a[], Integer tda, Integer n, double* det, double diag_inv[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
