/* Zeros of polynomials. */
#ifndef XEL_C02_H
#define XEL_C02_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Find the n zeros of a[0] z^n + a[1] z^(n-1) + ... + a[n], n >= 1 and a[0] != 0, by Laguerre's method, to about the
   accuracy that the coefficients determine: a zero of multiplicity m to the m-th root of the machine precision.
   scale: scales the coefficients inside by a power of two, so that the size of the zeros doesn't matter; leave it TRUE.
     XE_POLY_OVFLOW    zeros or coefficients differ too much for the range of double numbers
     XE_POLY_NOT_CONV  a coefficient is not finite, or no zero was found
   After these two, the zeros that were found stand at the end, and the other elements are below -3e307. */
XEL_API void c02afc(Integer n, const Complex a[], Boolean scale, Complex z[], XelError* fail);
/* Zero k of a real polynomial is zero[2k] + i zero[2k+1]. Complex ones come in conjugate pairs, side by side and in
   either order. */
XEL_API void c02agc(Integer n, const double a[], Boolean scale, double zero[], XelError* fail);

/* Find the zeros zeror[k] + i zeroi[k] of u z^3 + r z^2 + s z + t and of e z^4 + a z^3 + b z^2 + c z + d, in no
   particular order but for conjugate pairs, the positive imaginary part first. errest[k] estimates the error of each.
   The zeros are found as eigenvalues of the companion matrix.
     XE_REAL           the leading coefficient is 0
     XE_C02_OVERFLOW   the leading coefficient is too small beside another one
     XE_C02_NOT_CONV   no convergence, or a coefficient is not finite */
XEL_API void c02akc(double u, double r, double s, double t, double zeror[3], double zeroi[3], double errest[3],
                    XelError* fail);
XEL_API void c02alc(double e, double a, double b, double c, double d, double zeror[4], double zeroi[4],
                    double errest[4], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
