/* Workers of correlation, regression and generalised linear models. Names that end in _f belong to functions for
   column-major matrices; an option of theirs is a letter of either case, whose length comes last and is not read. */
#ifndef XEL_INTERNAL_G02_H
#define XEL_INTERNAL_G02_H

#include "xel/g02.h"
#include "xel/internal/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Triangles of order n, packed column by column ---- */

/* ap becomes its inverse, NaNs if it has none; or the same triangle of A' A. The letters are U or L, and N or U for a
   diagonal of ones. Nothing happens for other letters. */
XEL_API void g02aaz(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[]);
XEL_API void g02aaz_f(const char* uplo, const char* diag, Integer n, double ap[], Integer uplo_len, Integer diag_len);
XEL_API void g02aay(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[]);
XEL_API void g02aay_f(const char* uplo, const char* diag, Integer n, double ap[], Integer uplo_len, Integer diag_len);

/* b receives the transpose of the triangle; for a symmetric matrix its other triangle. */
XEL_API void g02aax(TriangleOption uplo, Integer n, const double ap[], double b[]);
XEL_API void g02aax_f(const char* uplo, Integer n, const double ap[], double b[], Integer uplo_len);

/* a, a packed upper triangle, becomes the whole symmetric matrix with ld >= n elements from one column to the next. */
XEL_API void g02aaw_f(Integer n, Integer ld, double a[]);

/* How many ways there are to take k of n. flag: 0; 1, not 1 <= k <= n, and the result is 0; 2, it may be too large, and
   the largest Integer is returned. */
XEL_API Integer g02eaz(Integer k, Integer n, Integer* flag);

/* ---- Correlation ---- */

/* g02buc. mean is M or Z, weight W, or U for none. ifail: 1, a size; 2, mean; 3, weight; 4, a negative weight. */
XEL_API void g02buf_f(const char* mean, const char* weight, const Integer* n, const Integer* m, const double x[],
                      const Integer* ldx, const double wt[], double* sw, double wmean[], double c[], Integer* ifail,
                      Integer mean_len, Integer weight_len);

/* r, packed sums of squares about the means, becomes the correlations. ifail: 1, m < 1; 2, a variable is constant; its
   correlations are 0. */
XEL_API void g02bwf_f(const Integer* m, double r[], Integer* ifail);

/* g02bxc for all variables. weight V: the weights count as variances, and the divisor is the number of positive ones
   less 1. ifail: 1, a size; 2, weight; 3, a negative weight; 4, no divisor; 5, a variable is constant; 6, no memory. */
XEL_API void g02bxf_f(const char* weight, const Integer* n, const Integer* m, const double x[], const Integer* ldx,
                      const double wt[], double xbar[], double std[], double v[], const Integer* ldv, double r[],
                      Integer* ifail, Integer weight_len);

/* g02byc. wk has ny nx + nx (nx + 1) / 2 elements. ifail: 1, a size; 2, isz; 3, the given variables depend on each
   other; 4, a variance is 0 or a correlation beyond 1, and all results are complete. */
XEL_API void g02byf_f(const Integer* m, const Integer* ny, const Integer* nx, const Integer isz[], const double r[],
                      const Integer* ldr, double p[], const Integer* ldp, double wk[], Integer* ifail);

/* The line y = a + b x, without weights. result: the means of x and y, their standard deviations, their correlation, b,
   a, the standard errors of both and the t statistics; then sum of squares, degrees of freedom, mean square and F of
   the regression, the first three for the residuals, and the first two for y. Statistics stay in the range of numbers.
   ifail: 1, n <= 2; 2, x or y is constant. */
XEL_API void g02caf_f(const Integer* n, const double x[], const double y[], double result[], Integer* ifail);

/* ---- Linear regression ---- */

/* g02dac. The matrices in q, p and work are column-major. mean is M or Z, weight W, or U for none. ifail: 1, a size or
   tol; 2, a letter; 3, a negative weight; 4, isx or ip; 5, no degrees of freedom; 6, no singular values; 7, no memory.
   */
XEL_API void g02daf_f(const char* mean, const char* weight, Integer n, const double x[], Integer ldx, Integer m,
                      const Integer isx[], Integer ip, const double y[], const double wt[], double* rss, Integer* df,
                      double b[], double se[], double cov[], double res[], double h[], double q[], Integer ldq,
                      Boolean* svd, Integer* rank, double p[], double tol, double work[], Integer* ifail,
                      Integer mean_len, Integer weight_len);

/* g02dgc after g02daf_f. ifail: 1, an argument; 2, a negative weight; 3, no memory. */
XEL_API void g02dgf_f(const char* weight, Integer n, const double wt[], double* rss, Integer ip, Integer rank,
                      double cov[], double q[], Integer ldq, Boolean svd, const double p[], const double y[],
                      double b[], double se[], double res[], const double work[], Integer* ifail, Integer weight_len);

/* The upper triangle r of order n without the row alpha x' of the matrix that it was made from. c and s receive the
   rotations. rho: the part of the row's unit vector outside of the range of the other rows; if it isn't positive the
   row doesn't belong to r, which has not changed. */
XEL_API void g02dcz(Integer n, double alpha, const double x[], Integer incx, double r[], Integer tdr, double c[],
                    double s[], double* rho);

/* g02dkc and g02gkc, g02dnc and g02gnc. base and stride: the array p of g02dac and 0, or the address of column 6 of v
   and its trailing dimension. code: 0, or that of the failure. */
XEL_API void g02dkz(Integer ip, Integer k, const double base[], Integer stride, const double c[], Integer tdc,
                    double b[], double s2, double se[], double cov[], Integer* code);
XEL_API void g02dnz(Integer ip, Integer rank, const double b[], const double cov[], const double base[], Integer stride,
                    const double f[], Boolean* est, double* stat, double* sestat, double* t, double tol, Integer* code);

/* ---- Generalised linear models ----

   link is the letter of a link: E power, I identity, L logarithm, S square root, R reciprocal; for counts of successes
   G logistic, P probit, C complementary log-log. nnz is the number of observations that take part; only where it
   differs from n are the weights wt looked at (and the numbers of trials t), and the others get zeros. */

/* The functions that a family of errors consists of. mu and fv are fitted values, eta linear predictors, t one value
   for each observation, such as its number of trials. */
typedef void (*Xel_GlmFitted)(Integer n, Integer link, double eta[], double fv[], double t[], double* ex_power,
                              const double wt[], Integer nnz, Integer* ok); /* fv from eta; ok 0: refused, else 1 */
typedef void (*Xel_GlmDerivative)(Integer n, Integer link, const double eta[], const double t[], double dmu[],
                                  double ex_power, const double wt[], Integer nnz); /* of fv by eta */
typedef double (*Xel_GlmDeviance)(double mu, double y, double* t); /* a negative t on return: mu is impossible */
typedef void (*Xel_GlmVariance)(Integer n, const double fv[], const double t[], double rvar[], const double wt[],
                                Integer nnz); /* the reciprocal roots of the variances; may leave rvar alone */

/* The fit by iteratively reweighted least squares. weight: W, or U for none. fv and eta hold starting values, offset
   one value for each observation, and wk (ip * ip + 3 ip + 22) / 2 elements. dmu returns the factors of the rows of the
   design matrix, q (n by ip) its factorisation, as it stands in column 6 of v after g02gcc; wk begins with the
   reciprocals of the singular values that count when svd is TRUE. iter: the passes, with one more in the end. outfile:
   for a report on every print_iter passes. ierr: 0; 1, a fitted value is impossible; 2, no singular values; 3, max_iter
   passes were too few; 4, the rank changed between passes, and the results are those of the last complete one; 73, no
   memory. */
XEL_API void g02gbz(Xel_GlmFitted fitted_fn, Xel_GlmDerivative deriv_fn, Xel_GlmDeviance dev_fn, Xel_GlmVariance var_fn,
                    Integer link, Xel_IncludeMean mean, char weight, Integer n, const double x[], Integer tdx,
                    Integer m, const Integer sx[], const double y[], double t[], const double wt[], Integer nnz,
                    double* dev, Integer* rank, double b[], Integer ip, double fv[], double eta[], double rvar[],
                    double dmu[], const double offset[], double q[], Integer tdq, double* ex_power, Boolean* svd,
                    double tol, Integer max_iter, Integer* iter, Integer print_iter, Xel_OutFile* outfile, double eps,
                    double wk[], Integer* ierr);

/* The fit of g02gbz for column-major matrices. The functions receive the address of the letter, and its length last;
   reports go to the advisory unit (x04abf_f). */
typedef void (*Xel_GlmFitted_f)(Integer n, const char* link, double eta[], double fv[], double t[], double a,
                                const double wt[], Integer nnz, Integer* ok, Integer link_len);
typedef void (*Xel_GlmDerivative_f)(Integer n, const char* link, const double eta[], const double t[], double dmu[],
                                    double a, const double wt[], Integer nnz, Integer link_len);
XEL_API void g02gbz_f(Xel_GlmFitted_f fitted_fn, Xel_GlmDerivative_f deriv_fn, Xel_GlmDeviance dev_fn,
                      Xel_GlmVariance var_fn, const char* link, const char* mean, const char* weight, Integer n,
                      const double x[], Integer ldx, Integer m, const Integer isx[], const double y[], double t[],
                      const double wt[], Integer nnz, double* dev, Integer* rank, double b[], Integer ip, double fv[],
                      double eta[], double rvar[], double dmu[], const double offset[], double q[], Integer ldq,
                      double a, Boolean* svd, double tol, Integer maxit, Integer* iter, Integer iprint, double eps,
                      double wk[], Integer* ierr);

/* What follows from the q of g02gbz: the covariances of the estimates for errors of variance 1, and the leverages h;
   NaNs without memory. wk is not used. */
XEL_API void g02gbs(Integer ip, Integer rank, Boolean svd, const double q[], Integer tdq, double cov[], double wk[]);
XEL_API void g02gbs_f(Integer ip, Integer rank, Boolean svd, const double q[], Integer ldq, double cov[], double wk[]);
XEL_API void g02gbt(Xel_IncludeMean mean, Integer n, Integer m, const double x[], Integer tdx, const Integer sx[],
                    Integer ip, const double q[], Integer tdq, Boolean svd, Integer rank, const double dmu[],
                    double h[], double wk[]);
XEL_API void g02gbt_f(const char* mean, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[],
                      Integer ip, const double q[], Integer ldq, Boolean svd, Integer rank, const double dmu[],
                      double h[], double wk[]);

/* Starting values: y itself, or what stands in for a y without a predictor, c_zero for 0 under the identity and the
   square root and c_low otherwise; for counts of successes y with half a success and half a failure more, ok 1. */
XEL_API void g02gcu(Integer n, Integer link, double a, const double y[], double fv[], double eta[], const double wt[],
                    Integer nnz, double c_low, double c_zero);
XEL_API void g02gcu_f(Integer n, const char* link, double a, const double y[], double fv[], double eta[],
                      const double wt[], Integer nnz, double c_low, double c_zero, Integer link_len);
XEL_API void g02gbu(Integer n, Integer link, const double y[], const double t[], double fv[], double eta[],
                    const double wt[], Integer nnz, Integer* ok);

/* Fitted values and their derivatives; g02gbx and g02gby are for counts of successes. */
XEL_API void g02gcy(Integer n, Integer link, double eta[], double fv[], double t[], double* ex_power, const double wt[],
                    Integer nnz, Integer* ok);
XEL_API void g02gcy_f(Integer n, const char* link, double eta[], double fv[], double t[], double a, const double wt[],
                      Integer nnz, Integer* ok, Integer link_len);
XEL_API void g02gby(Integer n, Integer link, double eta[], double fv[], double t[], double* ex_power, const double wt[],
                    Integer nnz, Integer* ok);
XEL_API void g02gcx(Integer n, Integer link, const double eta[], const double t[], double dmu[], double ex_power,
                    const double wt[], Integer nnz);
XEL_API void g02gcx_f(Integer n, const char* link, const double eta[], const double t[], double dmu[], double a,
                      const double wt[], Integer nnz, Integer link_len);
XEL_API void g02gbx(Integer n, Integer link, const double eta[], const double t[], double dmu[], double ex_power,
                    const double wt[], Integer nnz);

/* Deviances and variances: normal, binomial, Poisson and gamma errors. */
XEL_API double g02gav(double mu, double y, double* t);
XEL_API double g02gbv(double mu, double y, double* t);
XEL_API double g02gcv(double mu, double y, double* t);
XEL_API double g02gcv_f(double mu, double y, double* t);
XEL_API double g02gdv(double mu, double y, double* t);
XEL_API void g02gaw(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz);
XEL_API void g02gbw(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz);
XEL_API void g02gcw(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz);
XEL_API void g02gcw_f(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz);
XEL_API void g02gdw(Integer n, const double fv[], const double t[], double rvar[], const double wt[], Integer nnz);

/* g02gcc. v is column-major, n by ip + 7: as that of g02gcc, but with the offsets in column 7 (offset Y; N for none)
   and the factorisation after them. wk: as for g02gbz. ifail: 1, an argument; 2, a negative weight; 3, isx or ip; 4, a
   negative y; 5 to 8, as 1 to 4 of g02gbz; 9, no degrees of freedom; 10, no memory. */
XEL_API void g02gcf_f(const char* link, const char* mean, const char* offset, const char* weight, Integer n,
                      const double x[], Integer ldx, Integer m, const Integer isx[], Integer ip, const double y[],
                      const double wt[], double a, double* dev, Integer* idf, double b[], Integer* irank, double se[],
                      double cov[], double v[], Integer ldv, double tol, Integer maxit, Integer iprint, double eps,
                      double wk[], Integer* ifail);

/* ---- Robust regression: what g02hac consists of ----

   itype: 0 for Huber's type, -1 for Mallows', 1 for Schweppe's; ipsi: 0 least squares, 1 Huber, 2 Hampel, 3 Andrews, 4
   Tukey; isigma: -1 by the median, 0 constant, 1 by the chi function. What is named work, p1, p2 and p3 isn't used.
   result: 0; 73, no memory; others as told. */

/* The weights of the rows of x by their distances; result 1: not in max_iter steps. mm, a and z are not used. */
XEL_API void g02hay(Integer itype, Integer n, Integer m, const double x[], Integer tdx, Integer mm, double cucv,
                    double wt[], Integer max_iter, Integer print_iter, Xel_OutFile* outrec, double tol, Integer* nitw,
                    double a[], double z[], double work[], Integer* result);
/* The triangle a, packed row by row and a starting value on entry, with which they are measured, and the distances z.
   icu: 1 for Schweppe's weights, 2 for Mallows'; work: mm = m (m + 1) / 2 elements. result as above. */
XEL_API void g02haw(const double x[], double a[], double cucv, Integer n, Integer m, Integer mm, Integer tdx,
                    Integer max_iter, Integer print_iter, Xel_OutFile* outrec, double tol, Integer* nitw, double z[],
                    double work[], Integer icu, Integer* result);
XEL_API double g02hav(double t, Integer icu, double c);

/* The constant behind sigma; result 1: not in max_iter steps. */
XEL_API void g02hat(Integer isigma, Integer itype, Integer ipsi, Integer n, double dchi, const double wt[],
                    double* beta, Integer max_iter, double tol, double work[], Integer* result);
/* The derivative of psi. */
XEL_API double g02hau(double t, Integer ipsi, double c, double h1, double h2, double h3);
/* The estimates. For Mallows' type x and y are multiplied by wt, and wt is the root of the weights. result: 1, sigma is
   not positive; 2, no least-squares solution; 3, not in max_iter steps; 4, short of rank; 12, no degrees of freedom;
   74, the solution is out of range. cucv is not used. */
XEL_API void g02hax(Integer itype, Integer ipsi, Integer isigma, Integer n, Integer m, const double x[], Integer tdx,
                    const double y[], double beta, double cpsi, double h1, double h2, double h3, double cucv,
                    double dchi, const double wt[], double theta[], Integer* k, double* sigma, double rs[], double tol,
                    Integer max_iter, Integer print_iter, Xel_OutFile* outrec, Integer* nit, double work[],
                    Integer* result);
/* The covariances, from averages for icov 1. result: 1, a matrix is singular; 2, Huber's factor is not positive, and c
   is the inverse of X' X. */
XEL_API void g02haz(Integer itype, Integer ipsi, Integer icov, double sigma, Integer n, Integer m, const double x[],
                    Integer tdx, const double rs[], const double wt[], double cpsi, double h1, double h2, double h3,
                    double c[], Integer tdc, double p1[], double p2[], double p3[], Integer* result);

/* ---- Robust covariances: Huber's weights in g02hkc ---- */

/* The weights for the bounds c[0] <= t^2 <= c[1] and t <= c[2]; which bounds belong to a contamination of eps; and the
   factor s that makes the covariances right for normal data. */
XEL_API void g02hku(double t, double c[], double* u, double* ud, double* w, double* wd);
XEL_API void g02hkx(double eps, double* c2);
XEL_API void g02hkz(double eps, Integer m, double* c0, double* c1);
XEL_API void g02hkw(double c0, double c1, Integer m, double* s);
/* 1 / (1 - eps) for the bounds m - d and m + d; the mean of s X, cut to a and b, for a chi-square X with k degrees of
   freedom. */
XEL_API double g02hky(double d, Integer m, double tol);
XEL_API double g02hkv(double s, double k, double a, double b);

#ifdef __cplusplus
}
#endif

#endif
