/* Eigenvalues, eigenvectors and singular values of dense matrices.

   Unless it is said otherwise, a function refuses an order n below 1 and a trailing dimension below n. */
#ifndef XEL_F02_H
#define XEL_F02_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Symmetric and Hermitian matrices: Householder's tridiagonal form, QL algorithm ----

   r receives the eigenvalues in ascending order and column j of v the eigenvector of r[j]. XE_TOO_MANY_ITERATIONS: the
   iteration did not converge, as with infinities and NaNs; r then begins with the eigenvalues found so far. */

/* Which triangle is read differs from function to function; the other one is ignored, also where it has something else.
   Fill both to be safe. */

/* A real symmetric A, of which the lower triangle is read. f02aac overwrites what is beneath the diagonal; f02abc
   leaves a alone and returns orthonormal vectors. */
XEL_API void f02aac(Integer n, double a[], Integer tda, double r[], XelError* fail);
XEL_API void f02abc(Integer n, const double a[], Integer tda, double r[], double v[], Integer tdv, XelError* fail);

/* A x = lambda B x with a symmetric A and a symmetric positive-definite B, of which the upper triangles are read. The
   lower triangle of a, its diagonal included, and what is beneath the diagonal of b are overwritten. The vectors fulfil
   V' B V = I. XE_NOT_POS_DEF: B is not positive-definite, which rounding errors may hide. */
XEL_API void f02adc(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], XelError* fail);
XEL_API void f02aec(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], double v[], Integer tdv,
                    XelError* fail);

/* A Hermitian A, of which the lower triangle is read. f02awc overwrites a. f02axc leaves it alone, refuses a diagonal
   element that is not real, be it by a rounding error (XE_DIAG_IMAG_NON_ZERO), and returns orthonormal vectors whose
   largest components are real and positive. */
XEL_API void f02awc(Integer n, Complex a[], Integer tda, double r[], XelError* fail);
XEL_API void f02axc(Integer n, const Complex a[], Integer tda, double r[], Complex v[], Integer tdv, XelError* fail);

/* ---- Real general matrices: Hessenberg form, QR algorithm ----

   r receives the eigenvalues, conjugate pairs side by side with the positive imaginary part first, and column j of v
   the eigenvector of r[j]: of unit length, the element of largest modulus real and positive. a is destroyed. iter[j]
   receives the number of iterations for r[j]; of two eigenvalues that were found together the second one's is negative.
   XE_TOO_MANY_ITERATIONS: the iteration did not converge, or there are infinities or NaNs; the eigenvalues that are
   missing in r are NaNs then, and v has no meaning. */
XEL_API void f02afc(Integer n, double a[], Integer tda, Complex r[], Integer iter[], XelError* fail);
XEL_API void f02agc(Integer n, double a[], Integer tda, Complex r[], Complex v[], Integer tdv, Integer iter[],
                    XelError* fail);

/* ---- Eigenvectors of a general matrix for the eigenvalues in a range ----

   crit Xel_Select_Modulus: those with wl <= |lambda| <= wu; Xel_Select_RealPart: with wl <= re lambda <= wu. m returns
   their number. One that equals wl or wu may be missed by a rounding error: for the 1 of a stochastic matrix, let wu be
   1 + 1e-9. All eigenvalues are returned in w, those in the range first and otherwise in an arbitrary order, and the
   first m columns of v, which has mest >= 1, are their eigenvectors: of unit length, the element of largest modulus
   real and positive. Of a conjugate pair the eigenvalue with the positive imaginary part comes first. Eigenvalues that
   are equal up to rounding are moved apart a little; now and then some of their vectors depend on each other, more
   often than those of f02agc. a receives the Hessenberg form of the matrix after balancing, and what led there. n may
   be 0 here. XE_2_REAL_ARG_LE: wu <= wl. XE_REQD_EIGVAL: m exceeds mest, v is not touched, and w has any order.
   XE_EIGVEC: some columns of v are zero, since they did not converge. XE_QR_FAIL: not all eigenvalues were found, which
   only happens for matrices with infinities or NaNs; those that are missing in w are NaNs. */
XEL_API void f02ecc(Xel_EigenSelect crit, Integer n, double a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, Complex w[], Complex v[], Integer tdv, XelError* fail);
XEL_API void f02gcc(Xel_EigenSelect crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, Complex w[], Complex v[], Integer tdv, XelError* fail);

/* ---- A x = lambda B x with general real matrices, by the QZ method ----

   The eigenvalues are alfa[j] / beta[j], with beta[j] >= 0: infinite ones have beta[j] = 0, up to rounding errors, and
   an indeterminate one, 0/0, tells that every number is an eigenvalue. Conjugate pairs stand side by side with the same
   beta, the positive imaginary part first. wantv: column j of v becomes the eigenvector of a real eigenvalue; for a
   pair, columns j and j + 1 become the real and the imaginary part of the first one's, whose element of largest modulus
   is real and positive. All have unit length. Without wantv, v may be NULL and tdv anything.

   tol: elements smaller than tol times the norm count as zero; the machine precision unless tol is positive. a and b
   are overwritten. iter[k] receives the number of iterations for row k. XE_ITERATIONS_QZ: the iteration did not
   converge, or there are infinities or NaNs; only the eigenvalues from number errnum on, counted from 0, are right
   then. */
XEL_API void f02bjc(Integer n, double a[], Integer tda, double b[], Integer tdb, double tol, Complex alfa[],
                    double beta[], Boolean wantv, double v[], Integer tdv, Integer iter[], XelError* fail);

/* ---- Singular value decompositions A = Q S P': bidiagonal form, implicit QR algorithm ----

   The signs are arbitrary, as they are in mathematics: a column of Q and the row of P' that belongs to it may both have
   the opposite one, or a complex factor of modulus 1. Make an element of one positive where results are to be compared.

   sv receives the singular values in descending order, and e has room for one element less. b (with ncolb columns,
   which may be 0) becomes Q' b; Q and P' are formed if wanted. iter receives the number of sweeps of the iteration plus
   one. An empty matrix is a success whatever else is passed. XE_QR_NOT_CONV: as for f02syc; with infinities and NaNs
   the values become NaNs. For complex matrices, ' means the conjugate transpose. */

/* An m by n matrix with the trailing dimension tda.
   m >= n: if Q is wanted, a receives its first n columns, and pt, or ph, the n by n matrix P'. If only P' is wanted,
   the first n rows of a receive it, and pt isn't touched. The first n rows of b become those of Q' b; the others, what
   is left of b outside of the range of A.
   m < n: q receives the m by m matrix Q, and a the first m rows of P'. The others span the null space of A: add rows of
   0 until m = n where you want them.
   a is overwritten in any case. An array that receives nothing isn't looked at. XE_TDQ_LT_M, XE_TDP_LT_N: the rows of
   q, or of pt or ph, are too short. */
XEL_API void f02wec(Integer m, Integer n, double a[], Integer tda, Integer ncolb, double b[], Integer tdb,
                    Boolean wantq, double q[], Integer tdq, double sv[], Boolean wantp, double pt[], Integer tdpt,
                    Integer* iter, double e[], Integer* failinfo, XelError* fail);
XEL_API void f02xec(Integer m, Integer n, Complex a[], Integer tda, Integer ncolb, Complex b[], Integer tdb,
                    Boolean wantq, Complex q[], Integer tdq, double sv[], Boolean wantp, Complex ph[], Integer tdph,
                    Integer* iter, double e[], Integer* failinfo, XelError* fail);

/* An upper triangular matrix of order n. wantp: P' takes its place; otherwise what is beneath the diagonal is neither
   read nor changed. XE_TDQ_LT_N: the rows of q are too short. */
XEL_API void f02wuc(Integer n, double a[], Integer tda, Integer ncolb, double b[], Integer tdb, Boolean wantq,
                    double q[], Integer tdq, double sv[], Boolean wantp, Integer* iter, double e[], Integer* failinfo,
                    XelError* fail);
XEL_API void f02xuc(Integer n, Complex a[], Integer tda, Integer ncolb, Complex b[], Integer tdb, Boolean wantq,
                    Complex q[], Integer tdq, double sv[], Boolean wantp, Integer* iter, double e[], Integer* failinfo,
                    XelError* fail);

/* ---- The real bidiagonal form B = Q' R P of an upper triangular matrix R of order n, by plane rotations ----

   d receives the diagonal of B and e the n - 1 elements above it; both also replace those of a. y (with ncoly columns,
   which may be 0) becomes Q' y, and q receives Q if wanted. The rest of the upper triangle of a receives the tangents
   of the rotations that make up P: row j, counted from 0, was cleared by those of the columns (k, k + 1), the last ones
   first, and the tangent of each stands in column k + 1. n may be 0. XE_TDQ_LT_N: the rows of q are too short.
   In the complex case the element above the diagonal is instead the conjugate of the factor that made column j + 1
   real, after the rotations. */
XEL_API void f02swc(Integer n, double a[], Integer tda, double d[], double e[], Integer ncoly, double y[], Integer tdy,
                    Boolean wantq, double q[], Integer tdq, XelError* fail);
XEL_API void f02uwc(Integer n, Complex a[], Integer tda, double d[], double e[], Integer ncoly, Complex y[],
                    Integer tdy, Boolean wantq, Complex q[], Integer tdq, XelError* fail);
/* With the a that f02swc and f02uwc have left: y becomes P' y; but with ncoly = 0, P' takes the place of a, all of
   it. */
XEL_API void f02sxc(Integer n, double a[], Integer tda, Integer ncoly, double y[], Integer tdy, XelError* fail);
XEL_API void f02uxc(Integer n, Complex a[], Integer tda, Integer ncoly, Complex y[], Integer tdy, XelError* fail);

/* ---- B = Q S P' for a real upper bidiagonal matrix B of order n ----

   d: the diagonal of B, then the singular values in descending order. e: the n - 1 elements above it; destroyed. Tiny
   singular values are as accurate as large ones. Three matrices go along: b (n by ncolb) becomes Q' b, y (nrowy by n)
   becomes y Q, z (n by ncolz) becomes P' z; of f02uyc they are complex. One whose count is 0 is never looked at. n may
   be 0. iter receives the number of sweeps plus one.
   XE_QR_NOT_CONV: the iteration did not converge; failinfo receives the order of the leading part of B for which that
   holds, all n with infinities and NaNs. d and e hold what is left of it, and the matrices what was done so far. */
XEL_API void f02syc(Integer n, double d[], double e[], Integer ncolb, double b[], Integer tdb, Integer nrowy,
                    double y[], Integer tdy, Integer ncolz, double z[], Integer tdz, Integer* iter, Integer* failinfo,
                    XelError* fail);
XEL_API void f02uyc(Integer n, double d[], double e[], Integer ncolb, Complex b[], Integer tdb, Integer nrowy,
                    Complex y[], Integer tdy, Integer ncolz, Complex z[], Integer tdz, Integer* iter, Integer* failinfo,
                    XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
