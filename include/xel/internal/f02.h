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

#ifdef __cplusplus
}
#endif

#endif
