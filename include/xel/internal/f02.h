/* Workers of the eigenvalue solvers. */
#ifndef XEL_INTERNAL_F02_H
#define XEL_INTERNAL_F02_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Reflections ---- */

/* As f06frc and f06hrc, for a vector in two parts. */
XEL_API void f02wex(Integer nx1, Integer nx2, double* alpha, double x1[], Integer incx1, double x2[], Integer incx2,
                    double tol, double* zeta);
XEL_API void f02xex(Integer nx1, Integer nx2, Complex* alpha, Complex x1[], Integer incx1, Complex x2[], Integer incx2,
                    double tol, Complex* theta);

/* ---- Scaling before a solver ---- */

/* Returns in scale the power of two that brings a matrix with the norm anorm between rmin and rmax, or close to them;
   scaled tells whether it is needed, and scale is 1 where it isn't. */
XEL_API void f02eaz(double anorm, double rmin, double rmax, double* scale, Boolean* scaled);
XEL_API void f02eaz_f(double anorm, double rmin, double rmax, double* scale, Boolean* scaled);

/* ---- QL iterations for a symmetric tridiagonal matrix T ---- */

/* d: the diagonal of T, then the eigenvalues in ascending order. e: e[1], ..., e[n-1] hold what is beneath it; it is
   destroyed. acc: the accuracy of the convergence test, as x02ajc. XE_TOO_MANY_ITERATIONS: d begins with the
   eigenvalues found so far.
   f02amc and f02ayc also turn the columns of an n by n matrix Z into the eigenvectors of Z T Z'. After a failure their
   eigenvalues are not sorted. */
XEL_API void f02avc(Integer n, double acc, double d[], double e[], XelError* fail);
XEL_API void f02amc(Integer n, double acc, double d[], double e[], double z[], Integer tdz, XelError* fail);
XEL_API void f02ayc(Integer n, double acc, double d[], double e[], Complex z[], Integer tdz, XelError* fail);

/* ---- Singular values for least squares. Matrices are row-major; ifail: 0, or 1 without memory ---- */

/* A = Q S P' for an m by n matrix, m >= n for f02wax and m <= n for f02wbc: sv receives the min(m, n) singular values
   in descending order, as many rows of a the right singular vectors. wantb: b := Q' b for m elements; where m > n,
   those from b[n] on are the part beyond the range of A. work[0] returns the number of iterations. lwork: at least 3 n,
   or (m + 3) m for f02wbc. ifail: 0; 1, an argument was refused (f02wax then leaves an ifail other than 0 alone); 2, no
   convergence, as with infinities and NaNs; 3, no memory. */
XEL_API void f02wax(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double sv[],
                    double work[], Integer lwork, Integer* ifail);
XEL_API void f02wbc(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double sv[],
                    double work[], Integer lwork, Integer* ifail);

/* A = Q R for an m by n matrix, m >= n, as by f01qac with the scalars in z. If svd is TRUE on entry, or the condition
   of R (f02wdz) exceeds the reciprocal of tol, also R = U S P', and svd returns TRUE: sv receives the singular values
   in descending order, r (wantr) the matrix U, and pt (wantpt) P'. pt may be a, and sv may be z. irank: the rank for
   tol, as by f02wdy; n without singular values. wantb: b := Q' b, its first n elements then also U' times that. work
   has 3 n elements; work[0] returns the condition, or the number of iterations. lwork is not used. XE_QR_FAIL_CONV: as
   for f02szc. A success without singular values is not reported. */
XEL_API void f02wdc(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double tol, Boolean* svd,
                    Integer* irank, double z[], double sv[], Boolean wantr, double r[], Integer tdr, Boolean wantpt,
                    double pt[], Integer tdpt, double work[], Integer lwork, XelError* fail);

/* B = U S V' for an upper bidiagonal B with the diagonal d and the elements e[1], ..., e[n-1] above it. sv receives the
   singular values in descending order; it may be d. wantb: b := U' b; wanty: Y := Y U for a Y with ly rows; wantz: Z :=
   V' Z for a Z with ncz columns. work has n elements and may be e; work[0] returns the number of iterations.
   XE_QR_FAIL_CONV: the leading values, as many as errnum says, did not converge, as with infinities and NaNs. A success
   is not reported. */
XEL_API void f02szc(Integer n, const double d[], const double e[], double sv[], Boolean wantb, double b[],
                    Boolean wanty, double y[], Integer tdy, Integer ly, Boolean wantz, double z[], Integer tdz,
                    Integer ncz, double work[], XelError* fail);
/* Applies a rotation to each pair (x[j-1], x[j]), the first one first; c[0] and s[0] are not read. */
XEL_API void f02szz(Integer n, const double c[], const double s[], double x[]);

/* The factors P' and Q of f01lzc (xel/internal/f01.h) from the tangents that it has left. They may take the place of
   those; cw and sw are not used. */
XEL_API void f02way(Integer n, const double r[], Integer tdr, double p[], Integer tdp, Integer* ifail);
XEL_API void f02wcy(Integer n, const double c[], Integer tdc, double q[], Integer tdq, double cw[], double sw[],
                    Integer* ifail);
/* The first m rows of the factor P' of f01qbc. q may be a; w is not used. */
XEL_API void f02wbz(Integer m, Integer n, const double a[], Integer tda, double q[], Integer tdq, double w[],
                    Integer* ifail);
/* y := Q' x for the factor Q of f01qac. y may be x. code: XE_ALLOC_FAIL, or not touched. */
XEL_API void f02waz(Integer m, Integer n, const double a[], Integer tda, const double z[], const double x[], double y[],
                    Integer* code);
/* y := W x for an nr by nc matrix. y may be x; t has nr elements. */
XEL_API void f02wby(Integer nr, Integer nc, const double w[], Integer tdw, const double x[], double y[], double t[],
                    Integer* ifail);

/* How many singular values, which descend, exceed tol relative to the first one. The machine precision replaces a
   smaller tol and one that isn't below 1. */
XEL_API Integer f02wdy(Integer n, const double sv[], double tol);
/* The condition of an upper triangular R, the product of the Frobenius norms of R and of its inverse, at most 2^1022.
   work has n elements. code: XE_SVD_NOT_CONV when the inverse is out of range, or not touched. f02wdz_f takes a
   column-major matrix. */
XEL_API double f02wdz(Integer n, const double r[], Integer tdr, double work[], Integer* code);
XEL_API double f02wdz_f(Integer n, const double r[], Integer ldr, double work[]);

/* ---- The QR algorithm for a real upper Hessenberg matrix H, and a general matrix ---- */

/* Return eigenvalues and numbers of iterations as f02afc (f02.h) does. eps: an element beneath the diagonal that is
   this small beside its neighbours counts as zero, as x02ajc. h is destroyed; what is beneath the subdiagonal is not
   read. f02aqc also replaces the columns of V by the eigenvectors of V H V^-1, which have no certain length: a
   conjugate pair has the real and the imaginary part of the first one's. Outside of the rows and columns low, ...,
   high, counted from 1, H is upper triangular.
   f02apz_f and f02aff_f, which does the same for a general matrix, take column-major arrays and return the real and the
   imaginary parts apart; ifail: 0, or 1 for XE_TOO_MANY_ITERATIONS. */
XEL_API void f02apc(Integer n, double eps, double h[], Integer tdh, Complex r[], Integer iter[], XelError* fail);
XEL_API void f02aqc(Integer n, Integer low, Integer high, double eps, double h[], Integer tdh, double v[], Integer tdv,
                    Complex r[], Integer iter[], XelError* fail);
XEL_API void f02apz_f(Integer n, double eps, double a[], Integer lda, double wr[], double wi[], Integer cnt[],
                      Integer* ifail);
XEL_API void f02aff_f(double a[], Integer ia, Integer n, double rr[], double ri[], Integer intger[], Integer* ifail);

/* ---- A symmetric eigenproblem by the kernels of f08.h ---- */

/* w receives the eigenvalues of A, given by its triangle uplo, in ascending order; job "V" returns the orthonormal
   eigenvectors as the columns of a, the first of the largest elements of each positive, "N" destroys the triangle.
   lwork: at least 1 and 3 n; large matrices gain by 34 n. info, ifail: 0; 1, an argument was refused; 2, the iteration
   did not converge. f02faf takes a row-major array and never reports; f02faf_f a column-major one, and the lengths of
   the texts. */
XEL_API void f02faf(const char* job, const char* uplo, Integer n, double a[], Integer lda, double w[], double work[],
                    Integer lwork, Integer* info);
XEL_API void f02faf_f(const char* job, const char* uplo, Integer n, double a[], Integer lda, double w[], double work[],
                      Integer lwork, Integer* ifail, Integer job_len, Integer uplo_len);

/* ---- The four stages of f02bjc, whose arguments they take; nothing is checked, and the norms should not be far
   from 1. With wantv all need the same v ---- */

/* A becomes upper Hessenberg and B upper triangular. v begins as the unit matrix. */
XEL_API void f02bjw(Integer n, double a[], Integer tda, double b[], Integer tdb, Boolean wantv, double v[],
                    Integer tdv);
/* A becomes quasi-triangular: its diagonal blocks have order 1 or 2. The first element of the last row of b receives
   the size below which an element of B counts as zero; the next stage reads it. ierr: 0, or the number of rows that are
   still unreduced after 30 n iterations. */
XEL_API void f02bjx(Integer n, double a[], Integer tda, double b[], Integer tdb, double tol, Boolean wantv, double v[],
                    Integer tdv, Integer iter[], Integer* ierr);
/* The eigenvalues. Diagonal blocks with real ones become triangular. */
XEL_API void f02bjy(Integer n, double a[], Integer tda, double b[], Integer tdb, Complex alfa[], double beta[],
                    Boolean wantv, double v[], Integer tdv);
/* The eigenvectors. b receives those of the quasi-triangular matrices. */
XEL_API void f02bjz(Integer n, double a[], Integer tda, double b[], Integer tdb, const Complex alfa[],
                    const double beta[], double v[], Integer tdv);

/* ---- Eigenvectors of a general matrix for the eigenvalues in a range ---- */

/* f02ecc and f02gcc of f02.h without reports; crit is "M" for the modulus or "R" for the real part. f02ecf returns the
   real and the imaginary parts in arrays of their own. info, ifail: 0; -1, no memory; 1, an argument was refused; 2,
   not all eigenvalues were found; 3, there are more than mest; 4, some vectors did not converge. lwork: at least 1 and
   (n + 4) n, or (n + 2) n for f02gcf; neither work nor the arrays that follow it are used. */
XEL_API void f02ecf(const char* crit, Integer n, double a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, double wr[], double wi[], double vr[], Integer ldvr, double vi[], Integer ldvi,
                    double work[], Integer lwork, Integer iwork[], Boolean select[], Integer* info);
XEL_API void f02gcf(const char* crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest,
                    Integer* m, Complex w[], Complex v[], Integer tdv, Complex work[], Integer lwork, double rwork[],
                    Integer iwork[], Boolean bwork[], Integer* ifail);

/* ---- Singular values of an upper triangular matrix, column-major ----

   f02swc, f02sxc and f02wuc of f02.h. work has 2 (n - 1) elements for f02sxz_f and n - 1 for f02wuf_f. ifail: -1, an
   argument was refused; -2, no memory; positive, the order of the leading part that did not converge. */
XEL_API void f02swz_f(Integer n, double a[], Integer lda, double d[], double e[], Integer ncoly, double y[],
                      Integer ldy, Boolean wantq, double q[], Integer ldq, Integer* ifail);
XEL_API void f02sxz_f(Integer n, double a[], Integer lda, Integer ncoly, double y[], Integer ldy, double work[],
                      Integer* ifail);
XEL_API void f02wuf_f(Integer n, double a[], Integer lda, Integer ncolb, double b[], Integer ldb, Boolean wantq,
                      double q[], Integer ldq, double sv[], Boolean wantp, double work[], Integer* ifail);

/* ---- Implicit QR sweeps for a real upper bidiagonal matrix ----

   d[0], ..., d[n-1] is its diagonal, e[0], ..., e[n-2] what stands above it. Positions count from 1 and nothing is
   checked. Rotation k is (c[k-1], s[k-1]) and can be applied by f06qxc as told; the arrays of rotations that are not
   wanted are not touched. Those with _f do the same, and f02xuv_f has a text for its option: "N" for Xel_Supplied. */

/* f02syc of f02.h for column-major matrices. work[0] receives the number of sweeps plus one. ifail: -1, an argument was
   refused; -2, no memory; positive, the order of the leading part that did not converge. */
XEL_API void f02syz_f(Integer n, double d[], double e[], Integer ncolb, double b[], Integer ldb, Integer nrowy,
                      double y[], Integer ldy, Integer ncolz, double z[], Integer ldz, double work[], Integer* ifail);

/* Returns in split the last position k where e or d (negl_diag) is negligible, or 0. tol > 0: below tol times the
   machine precision; otherwise: relative to the neighbours. */
XEL_API void f02xut(double tol, Integer n, const double d[], const double e[], Boolean* negl_diag, Integer* split);
XEL_API void f02xut_f(double tol, Integer n, const double d[], const double e[], Boolean* negl_diag, Integer* split);
/* Takes e[n-2] to zero when d[n-1] is negligible, by rotations of the columns (k, n): BottomPivot, BackwardSequence. */
XEL_API void f02xus(Integer n, double d[], double e[], Boolean wantcs, double c[], double s[]);
XEL_API void f02xus_f(Integer n, double d[], double e[], Boolean wantcs, double c[], double s[]);
/* Takes e[k-1] to zero when d[k-1] is negligible, by rotations of the rows (k, j+1), j = k, ..., n-1: TopPivot,
   ForwardSequence. */
XEL_API void f02xuw(Integer k, Integer n, double d[], double e[], Boolean wantcs, double c[], double s[]);
XEL_API void f02xuw_f(Integer k, Integer n, double d[], double e[], Boolean wantcs, double c[], double s[]);
/* The first rotation of a sweep, from the first two elements of a block, d1 and e1, and the last ones. shift_kind: 0,
   no shift; -1 or 1, the eigenvalue of the last 2 by 2 block of B B' or B' B that is closer to its last element; -2 or
   2, the smaller one. enm2 is 0 for a block of order 2. */
XEL_API void f02xuu(Integer shift_kind, double d1, double e1, double dnm1, double dn, double enm2, double enm1,
                    double* c, double* s);
XEL_API void f02xuu_f(Integer shift_kind, double d1, double e1, double dnm1, double dn, double enm2, double enm1,
                      double* c, double* s);
/* One sweep over the block k1, ..., k2, with (c, s) as the first rotation of the columns (Xel_Supplied) or without a
   shift. Rotations of the rows go to cl and sl, those of the columns to cz and sz: VariablePivot, ForwardSequence. */
XEL_API void f02xuv(Integer option, Integer k1, Integer k2, double d[], double e[], double c, double s, Boolean wantlr,
                    double cl[], double sl[], Boolean wantz, double cz[], double sz[]);
XEL_API void f02xuv_f(const char* option, Integer k1, Integer k2, double d[], double e[], double c, double s,
                      Boolean wantlr, double cl[], double sl[], Boolean wantz, double cz[], double sz[],
                      Integer option_len);

#ifdef __cplusplus
}
#endif

#endif
