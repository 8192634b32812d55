/* Workers of the equation solvers. */
#ifndef XEL_INTERNAL_F04_H
#define XEL_INTERNAL_F04_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Symmetric matrices factorised as L D L' ---- */

/* Solve with the factors of f01bqc (xel/f01.h). x may be b; lh is not used. */
XEL_API void f04aqc(Integer n, const double l[], const double d[], const double b[], double x[]);
XEL_API void f04aqz(Integer n, Integer lh, const double l[], const double d[], const double b[], double x[]);

/* Solve with the factors of f01mcc: f04mcz as f04mcc does (xel/f04.h), f04mcx with L, f04mcy with D, f04mcw with L'.
   Rows of b and x are sb1 and sx1 apart, columns sb2 and sx2; lal, lb and lx are not used. x may be b. */
XEL_API void f04mcz(Integer n, const double al[], Integer lal, const double d[], const Integer row[], Integer nrhs,
                    const double b[], Integer sb1, Integer sb2, Integer lb, Xel_SkylineSolve selct, double x[],
                    Integer sx1, Integer sx2, Integer lx);
XEL_API void f04mcx(Integer n, const double al[], Integer lal, const Integer row[], Integer nrhs, const double b[],
                    Integer sb1, Integer sb2, Integer lb, double x[], Integer sx1, Integer sx2, Integer lx);
XEL_API void f04mcy(Integer n, const double d[], Integer nrhs, const double b[], Integer sb1, Integer sb2, Integer lb,
                    double x[], Integer sx1, Integer sx2, Integer lx);
XEL_API void f04mcw(Integer n, const double al[], Integer lal, const Integer row[], Integer nrhs, const double b[],
                    Integer sb1, Integer sb2, Integer lb, double x[], Integer sx1, Integer sx2, Integer lx);
/* x := alpha b */
XEL_API void f04mcv(Integer n, Integer nrhs, const double b[], Integer sb1, Integer sb2, Integer lb, double alpha,
                    double x[], Integer sx1, Integer sx2, Integer lx);

/* ---- A tridiagonal matrix factorised by f01lef ---- */

/* Solves for y. job 1: (T - lambda I) x = y; 2: the transposed system; 3: U x = y. Their negatives enlarge a pivot
   whose quotient would be out of range by tol, and replace a tol that is not positive by one that suits U. ifail: 0; 1,
   n < 1 or another job; k + 1, the quotient of row k (from 1 on) is out of range. */
XEL_API void f04lef(Integer job, Integer n, const double a[], const double b[], const double c[], const double d[],
                    const Integer in[], double y[], double* tol, Integer* ifail);

/* ---- Norms that stay in range, and an upper triangular matrix R of order n. Only its triangle is read; those ending
   in _f take a column-major one. Nothing is reported: code, which must be 0 on entry, receives what went wrong ---- */

/* Adds the squares of x to the sum scale^2 sumsq, which begins as (0, 1). tiny and cut are not used. */
XEL_API void f04jgt(Integer n, const double x[], double* scale, double* sumsq, double tiny, Boolean cut);
XEL_API void f04jgt_f(Integer n, const double x[], double* scale, double* sumsq, double tiny, Boolean cut);
/* The root of that sum, at most big. */
XEL_API double f04jgu(double scale, double sumsq, double big);
XEL_API double f04jgu_f(double scale, double sumsq, double big);
/* The Euclidean norm of x, at most big; f04jgw: at most 2^1022. */
XEL_API double f04jgv(Integer n, const double x[], double tiny, double big);
XEL_API double f04jgw(Integer n, const double x[]);
/* Whether num/den may exceed 1/least. */
XEL_API Boolean f04jgx(double num, double den, double least);
XEL_API Boolean f04jgx_f(double num, double den, double least);

/* Solves R x = b; x may be b. XE_SVD_NOT_CONV: the quotient of a row may exceed 2^1022; pos is the number of that row,
   from 1 on, plus 1, and the rows after it are solved. ifail: 0; 1, n < 1 or ldr < n; else that pos. */
XEL_API void f04jgy(Integer n, const double r[], Integer tdr, const double b[], double x[], Integer* pos,
                    Integer* code);
XEL_API void f04jgy_f(Integer n, const double r[], Integer ldr, const double b[], double x[], Integer* ifail);

/* The Frobenius norm of the inverse of R, or 2^1022 where it can't be found (XE_SVD_NOT_CONV). work has n elements. */
XEL_API double f04jgr(Integer n, const double r[], Integer tdr, double work[], Integer* code);
XEL_API double f04jgr_f(Integer n, const double r[], Integer ldr, double work[]);
/* The Frobenius norm of R, at most 2^1022. */
XEL_API double f04jgs(Integer n, const double r[], Integer tdr, Integer* code);
XEL_API double f04jgs_f(Integer n, const double r[], Integer ldr);

/* ---- A triangular system, for the covariance of estimates ---- */

/* Solves for b in its place, with the upper triangle R of r for job 1 and R' for -1, the lower triangle L for 2 and L'
   for -2, or the diagonal for 0. ifail: 0; 1, n < 1, tdr < n or another job; k + 1, the quotient of row k (from 1 on)
   is out of range. */
XEL_API void f04yay(Integer job, Integer n, const double r[], Integer tdr, double b[], Integer* ifail);

/* ---- Least squares with a singular value decomposition A = Q S P' ---- */

/* The shortest solution x for a matrix of rank irank: sv holds the singular values, c = Q' b, and the rows of pt are
   the right singular vectors. sigma: the estimated standard error, from c[irank], ..., c[m-1]. x may be c; work has
   irank elements. */
XEL_API void f04jay(Integer n, Integer irank, const double sv[], const double c[], const double pt[], Integer tdpt,
                    double x[], double work[]);
XEL_API void f04jaz(Integer m, Integer n, Integer irank, const double sv[], const double c[], const double pt[],
                    Integer tdpt, double x[], double* sigma, double work[]);

/* Solves with what f02wdc has left in a, c and sv: by singular values with svd TRUE, else with R. As f04jaz besides; m
   >= n. ind: 0; 1, an argument was refused; 2, the solution is out of range. */
XEL_API void f04jgz(Integer m, Integer n, Boolean svd, Integer irank, const double c[], const double a[], Integer tda,
                    const double sv[], double x[], double* sigma, double work[], Integer* ind);

/* ---- The 1-norm of a matrix A of order n that is known by its products with vectors ---- */

/* Estimates it from below. Call it with kase 0 first; as long as it returns 1, replace x by A x, and by A' x for 2, and
   call it again with all else unchanged. In the end kase is 0, est the estimate, and v = A w for a w with est = |v| /
   |w|. isgn has n elements and state 3. ifail 1: n < 1. f04ycf_f has no state, and so it can't get beyond the first two
   products; they are enough for n = 1. */
XEL_API void f04ycf_c(Integer* kase, Integer n, double x[], double* est, double v[], Integer isgn[], Integer state[],
                      Integer* ifail);
XEL_API void f04ycf_f(Integer* kase, Integer n, double x[], double* est, double v[], Integer isgn[], Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
