/* Linear equations.

   When a function refuses an argument, no array has changed. */
#ifndef XEL_F04_H
#define XEL_F04_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- A X = B in one call, for a matrix A of order n and nrhs columns of B. X goes to x, which may be b. XE_SINGULAR:
   A is singular up to rounding errors, and x holds B. XE_ALLOC_FAIL ---- */

/* For one right-hand side. The LU factors of A take its place, as by f03afc. */
XEL_API void f04arc(Integer n, double a[], Integer tda, const double b[], double x[], XelError* fail);
/* m right-hand sides; X goes to c. n and m may be 0. The factors take the place of A. A handler in fail sees errors
   only, and no success. */
XEL_API void f04aac(double a[], Integer tda, const double b[], Integer tdb, Integer n, Integer m, double c[],
                    Integer tdc, XelError* fail);
/* A complex matrix. The factors take its place, as by f03ahc. */
XEL_API void f04adc(Integer n, Integer nrhs, Complex a[], Integer tda, const Complex b[], Integer tdb, Complex x[],
                    Integer tdx, XelError* fail);

/* ---- The same with iterative refinement: the solution is right to the last digits as long as A is not too
   ill-conditioned for it, which is reported as XE_ITER_FAIL_CONV. r is workspace of the size of the solution; it, the
   solution and b are different arrays ---- */

/* X goes to c, and the factors of A to lu, as by f03afc. XE_SINGULAR, also for n < 1 and for a tda or tdlu below n;
   XE_ALLOC_FAIL. */
XEL_API void f04aec(Integer n, Integer nrhs, const double a[], Integer tda, const double b[], Integer tdb, double c[],
                    Integer tdc, double lu[], Integer tdlu, double r[], Integer tdr, XelError* fail);
/* A symmetric positive-definite matrix, whose upper triangle is in a, and one right-hand side. a and diag_inv become as
   by f03aec. XE_NOT_POS_DEF, also for n < 1 and tda < n. */
XEL_API void f04asc(double a[], Integer tda, const double b[], Integer n, double x[], double diag_inv[], double r[],
                    XelError* fail);

/* The second steps of the two above, after the factorisation. a is the matrix, and the factors are those of f03afc
   in lu and pivot, or those of f03aec in a and diag_inv. its is the number of solutions that it took; r receives B - A
   X. No argument is checked. */
XEL_API void f04ahc(Integer n, Integer nrhs, const double a[], Integer tda, const double lu[], Integer tdlu,
                    const Integer pivot[], const double b[], Integer tdb, double x[], Integer tdx, double r[],
                    Integer tdr, Integer* its, XelError* fail);
XEL_API void f04afc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
                    Integer tdb, double x[], Integer tdx, double r[], Integer tdr, Integer* its, XelError* fail);

/* ---- A X = B with a factorised A of order n, and nrhs columns of B. Factors are only read, so that several threads
   may solve with them at the same time ---- */

/* The factors of f03afc and f03ahc. X takes the place of B. */
XEL_API void f04ajc(Integer n, Integer nrhs, const double a[], Integer tda, const Integer pivot[], double b[],
                    Integer tdb, XelError* fail);
XEL_API void f04akc(Integer n, Integer nrhs, const Complex a[], Integer tda, const Integer pivot[], Complex b[],
                    Integer tdb, XelError* fail);
/* The factor of f03aec, and for a Hermitian matrix that of f01bnc. x may be b. */
XEL_API void f04agc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
                    Integer tdb, double x[], Integer tdx, XelError* fail);
XEL_API void f04awc(Integer n, Integer nrhs, const Complex a[], Integer tda, const double diag_inv[], const Complex b[],
                    Integer tdb, Complex x[], Integer tdx, XelError* fail);

/* The factors L, D of f01mcc in al, which has lal elements, d and row: solves L D L' X = B for selct = Xel_LDLTX,
   L D X = B for Xel_LDX, D L' X = B for Xel_DLTX, L L' X = B for Xel_LLTX, L X = B for Xel_LX and L' X = B for
   Xel_LTX. x may be b. XE_ZERO_DIAG: D is needed and has a zero. XE_NOT_UNIT_DIAG: L has another diagonal than ones. */
XEL_API void f04mcc(Xel_SkylineSolve selct, Integer n, Integer nrhs, const double al[], Integer lal, const double d[],
                    const Integer row[], const double b[], Integer tdb, double x[], Integer tdx, XelError* fail);

/* ---- Least squares: the x with the least norm of b - A x, for an m by n matrix A of any rank, and of all such x the
   shortest one. XE_QR_FAIL_CONV: the singular values did not converge, as with infinities and NaNs in A.
   XE_OVERFLOW_LIKELY: x is out of range, or b has infinities or NaNs. XE_ALLOC_FAIL ----

   tol: singular values up to tol times the largest count as zeros, and irank returns how many remain. Give the relative
   error of the elements of A; for exact ones 1e-13 or so, since their rounding alone turns the zeros into small
   numbers, which a tol of 0 misses the more often the more rows A has. The machine precision replaces a smaller tol and
   one that isn't below 1. Parameters whose columns are tiny beside the others count as zeros, too, but for f04jgc:
   choose units that make the columns of A about as long as each other. sigma: the estimated standard error of an
   observation, the norm of b - A x over the root of m - irank; 0 for irank = m. */

/* m >= n, and m <= n for f04jdc. x takes the place of b, which has max(m, n) elements. The first irank rows of a
   receive the right singular vectors. */
XEL_API void f04jac(Integer m, Integer n, double a[], Integer tda, double b[], double tol, double* sigma,
                    Integer* irank, XelError* fail);
XEL_API void f04jdc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, double* sigma,
                    Integer* irank, XelError* fail);

/* m >= n. Much faster where A has full rank: singular values are computed only if the condition of A exceeds the
   reciprocal of tol whatever the units of the parameters, and svd tells whether they were. Set a column to 0 that was
   constant before its mean was subtracted, or its rounding errors count. Where columns are powers of a year, subtract
   its mean first. x takes the place of b[0], ..., b[n-1]. svd FALSE: a holds the triangle R of A = Q R and, beneath it,
   the vectors of Q; work[0], ..., work[n-1] are their zeta for f06fuc, not for f01qdc, and work[n] is the condition.
   svd TRUE: the rows of a are the right singular vectors, work begins with the singular values in descending order, and
   work[n] is the number of iterations. work has 4 n elements; lwork is not used. */
XEL_API void f04jgc(Integer m, Integer n, double a[], Integer tda, double b[], double tol, Boolean* svd, double* sigma,
                    Integer* irank, double work[], Integer lwork, XelError* fail);

/* ---- The covariance matrix C of least-squares estimates ----

   p: the number of parameters; sigma: the estimated standard error of an observation. Without svd, a holds the upper
   triangle R of the QR factorisation, and C = sigma^2 (R' R)^-1. With svd, row k of a is the right singular vector for
   the singular value sv[k], k < rank, and C is that of the estimates of this rank; else rank and sv are not used.
   job 0: cj receives the diagonal of C; 1, ..., p: the column of that number, from 1 on; -1: C takes the place of the
   upper triangle of a, what is beneath it may change, and cj is not used. XE_SVD_ZERO: one of those singular values is
   zero. XE_C_OVERFLOW: elements of C are out of range, or R is singular; the results are incomplete. */
XEL_API void f04yac(Integer job, Integer p, double sigma, double a[], Integer tda, Boolean svd, Integer rank,
                    const double sv[], double cj[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
