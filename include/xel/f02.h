/* Eigenvalues and eigenvectors of dense matrices.

   Matrices are passed as a pointer and a trailing dimension (tda), the distance between rows, at least the number of
   columns. Every function refuses an order n below 1 and a trailing dimension below n, and reports to fail (see
   frame.h). */
#ifndef XEL_F02_H
#define XEL_F02_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Symmetric and Hermitian matrices ----

   r receives the eigenvalues in ascending order and column j of v the eigenvector of r[j]. XE_TOO_MANY_ITERATIONS: the
   iteration did not converge, as with infinities and NaNs; r then begins with the eigenvalues found so far. */

/* A real symmetric A, of which the lower triangle is read. f02aac overwrites what is beneath the diagonal; f02abc
   leaves a alone and returns orthonormal vectors. */
XEL_API void f02aac(Integer n, double a[], Integer tda, double r[], XelError* fail);
XEL_API void f02abc(Integer n, const double a[], Integer tda, double r[], double v[], Integer tdv, XelError* fail);

/* A x = lambda B x with a symmetric A and a symmetric positive-definite B, of which the upper triangles are read. The
   lower triangle of a, its diagonal included, and what is beneath the diagonal of b are overwritten. The vectors fulfil
   V' B V = I. XE_NOT_POS_DEF: B is not positive-definite. */
XEL_API void f02adc(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], XelError* fail);
XEL_API void f02aec(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], double v[], Integer tdv,
                    XelError* fail);

/* A Hermitian A, of which the lower triangle is read. f02awc overwrites a. f02axc leaves it alone, refuses a diagonal
   element that is not real (XE_DIAG_IMAG_NON_ZERO) and returns orthonormal vectors whose largest components are real
   and positive. */
XEL_API void f02awc(Integer n, Complex a[], Integer tda, double r[], XelError* fail);
XEL_API void f02axc(Integer n, const Complex a[], Integer tda, double r[], Complex v[], Integer tdv, XelError* fail);

/* ---- Eigenvectors of a general matrix for the eigenvalues in a range ----

   crit Xel_Select_Modulus: those with wl <= |lambda| <= wu; Xel_Select_RealPart: with wl <= re lambda <= wu. m returns
   their number. All eigenvalues are returned in w, those in the range first, and the first m columns of v, which has
   mest, are their eigenvectors: of unit length, the element of largest modulus real and positive. Of a conjugate pair
   the eigenvalue with the positive imaginary part comes first. Eigenvalues that are equal up to rounding are moved
   apart a little. a receives the Hessenberg form of the matrix after balancing, and what led there. n may be 0 here.
   XE_2_REAL_ARG_LE: wu <= wl. XE_REQD_EIGVAL: m is greater than mest, and v is not touched. XE_EIGVEC: some columns of
   v are zero, since they did not converge. XE_QR_FAIL: not all eigenvalues were found, which only happens for matrices
   with infinities or NaNs; those that are missing in w are NaNs. */
XEL_API void f02ecc(Xel_EigenSelect crit, Integer n, double a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, Complex w[], Complex v[], Integer tdv, XelError* fail);
XEL_API void f02gcc(Xel_EigenSelect crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, Complex w[], Complex v[], Integer tdv, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
