/* The workers of the distributions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_G01_H
#define XEL_INTERNAL_G01_H

#include "xel/g01.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The functions of xel/g01.h with a failure indicator. tail is a letter of either case: L lower, U upper, S two-tail
   significance, C two-tail confidence; its length comes last and is not read. */

/* ---- Tables of counts ---- */

/* g01aec: iclass 1 for limits supplied, others for computed ones. ifail 1: num_class; 2: n; 3: cint doesn't ascend;
   4: an x that has no class. */
XEL_API void g01aef_f(Integer n, Integer num_class, const double x[], Integer iclass, double cint[], Integer ifreq[],
                      double* xmin, double* xmax, Integer* ifail);

/* Whether rows and columns of a table are independent. The counts stand by columns in the first m - 1 rows and n - 1
   columns of table; the last ones receive the totals. Empty lines are merged with a neighbour, and for mode = 1 those
   where less than one case is expected; mused and nused are the rows and columns that remain.
   expected, chisq and ndf receive the expected counts, the chi-square statistic and its degrees of freedom. For a table
   of two by two with up to 40 cases prob receives instead the mode <= 21 probabilities of all tables with these totals,
   the observed one at iobs, counted from 1.
   ifail 1: fewer than two rows or columns; 2: a negative count, or a sum that is 0 or too large; 4: ldt or lde < m. */
XEL_API void g01aff_f(Integer ldt, Integer lde, Integer m, Integer n, Integer table[], Integer* mode, double expected[],
                      double* chisq, double prob[], Integer* iobs, Integer* ndf, Integer* mused, Integer* nused,
                      Integer* ifail);

/* ---- Probabilities ----

   ifail 1: tail; t: 2 for df; chi-square: 2 for x, 3 for df, 4 not converged; F: 2 for f, 3 for the degrees of freedom,
   4 a tail underflows; beta: 1 for x, 2 for a or b, 4 a tail underflows. */
XEL_API double g01eaf_f(const char* tail, double x, Integer* ifail, Integer tail_len);
XEL_API double g01ebf_f(const char* tail, double t, double df, Integer* ifail, Integer tail_len);
XEL_API double g01ecf_f(const char* tail, double x, double df, Integer* ifail, Integer tail_len);
XEL_API double g01edf_f(const char* tail, double f, double df1, double df2, Integer* ifail, Integer tail_len);
XEL_API void g01eef_f(double x, double a, double b, double tol, double* lower, double* upper, double* density,
                      Integer* ifail);

/* Binomial: ifail 1 for n, 2 for p, 3 for k, 5 for the variance. Poisson: 1 for a mean <= 0, 2 for k, 3 for a mean
   above 1e6. */
XEL_API void g01bjf_f(Integer n, double p, Integer k, double* prob_le, double* prob_gt, double* prob_eq,
                      Integer* ifail);
XEL_API void g01bkf_f(double rlamda, Integer k, double* prob_le, double* prob_gt, double* prob_eq, Integer* ifail);

/* What the distributions of counts are made of. The functions without _f have the same results; they set flag to 0. */

/* ln(1 + x), and ln(x! e^x / x^x). */
XEL_API double g01bju(double x, Integer* flag);
XEL_API double g01bju_f(double x);
XEL_API double g01bjv(double x, Integer* flag);
XEL_API double g01bjv_f(double x);

/* The logarithm of the beta density; for whole a and b P(X > x) and P(X <= x) over that density; and the beta
   probabilities P(X <= x), P(X > x) with the density. */
XEL_API void g01bjw(double x, double a, double b, double* lndens, Integer* flag);
XEL_API void g01bjw_f(double x, double a, double b, double* lndens);
XEL_API void g01bjx(double x, double a, double b, double* sum);
XEL_API void g01bjx_f(double x, double a, double b, double* sum);
XEL_API void g01bjy(double x, double a, double b, double* sum);
XEL_API void g01bjy_f(double x, double a, double b, double* sum);
XEL_API void g01bjz(double x, double a, double b, double* px, double* qx, double* dens, Integer* flag);
XEL_API void g01bjz_f(double x, double a, double b, double* px, double* qx, double* dens);

/* Poisson's distribution at k = m - 1: ln P(X = k), P(X <= k) and P(X > k) over P(X = k), and all three. */
XEL_API void g01bkw(double rlamda, double m, double* lnp, Integer* flag);
XEL_API void g01bkw_f(double rlamda, double m, double* lnp);
XEL_API void g01bkx(double rlamda, double m, double* sum);
XEL_API void g01bkx_f(double rlamda, double m, double* sum);
XEL_API void g01bky(double rlamda, double m, double* sum);
XEL_API void g01bky_f(double rlamda, double m, double* sum);
XEL_API void g01bkz(double rlamda, double m, double* pgt, double* ple, double* peq, Integer* flag);
XEL_API void g01bkz_f(double rlamda, double m, double* pgt, double* ple, double* peq);

/* The hypergeometric distribution, in the same four parts. */
XEL_API void g01blw(Integer k, Integer n, Integer l, Integer m, double* lnp, Integer* flag);
XEL_API void g01blx(Integer k, Integer n, Integer l, Integer m, double* sum);
XEL_API void g01bly(Integer k, Integer n, Integer l, Integer m, double* sum);
XEL_API void g01blz(Integer k, Integer n, Integer l, Integer m, double* ple, double* pgt, double* peq, Integer* flag);

/* The standard normal density. */
XEL_API double g01maz_f(double x);

/* ---- Non-central distributions ----

   ifail 1: an argument out of range (t: 2 for maxit); not converged 2, for t and chi-square 3; a probability too small
   for a number 3, for t 4. */
XEL_API double g01gbf_f(double t, double df, double delta, double tol, Integer maxit, Integer* ifail);
XEL_API double g01gcf_f(double x, double df, double rlamda, double tol, Integer maxit, Integer* ifail);
XEL_API double g01gdf_f(double f, double df1, double df2, double rlamda, double tol, Integer maxit, Integer* ifail);
XEL_API double g01gef_f(double x, double a, double b, double rlamda, double tol, Integer maxit, Integer* ifail);

/* Gamma(x + 1/2) / Gamma(x), 0 for x < 1/2. */
XEL_API double g01gbz_f(double x);

/* ---- The multivariate normal distribution ---- */

/* The standardised problem. a and b are the last two variables; given the others they have the standard deviations s_a
   and s_b and the correlation rho. */
typedef struct Xel_MvnBlock {
    double c[100]; /* the Cholesky factor of the correlations, by columns of ten */
    double logc;   /* logarithm of what the density of the other variables is divided by */
    double lo_a, lo_b, hi_a, hi_b;
    double s_a, s_b, rho;
    Integer kind; /* 0 for a box, 1 for the lower and -1 for the upper tail */
} Xel_MvnBlock;

/* g01hbc with sig by columns and a letter L, U or C for the tail. lwk is maxpts. ifail 1: an argument out of range; 2:
   b(i) <= a(i); 3: not positive definite; 4: inaccurate; 5: rounding errors; 6: no memory. */
XEL_API double g01hbf_c(const char* tail, Integer n, const double a[], const double b[], const double mu[],
                        const double sig[], Integer ldsig, double tol, Integer lwk, Integer* ifail,
                        Xel_MvnBlock* block);

/* For callers who integrate themselves, for n = 3 and n > 3: the probability is the integral of these over the first
   n - 2 variables, in standard deviations from their means; comm->user_data is the block. */
XEL_API double g01hbz_c(double x, Xel_Comm* comm);
XEL_API double g01hby_c(Integer ndim, const double x[], Xel_Comm* comm);

/* ---- The studentized range ----

   The range of ir >= 2 independent normal variables over an independent estimate of their standard deviation with
   v >= 1 degrees of freedom; above 2000 it counts as known. Each function has two names. */

/* P(Q <= q) for q > 0. ifail 1: an argument out of range. */
XEL_API double g01emf_c(double q, double v, Integer ir, Integer* ifail);
XEL_API double g01emf_f(double q, double v, Integer ir, Integer* ifail);

/* The q with P(Q <= q) = p, 0 < p < 1. ifail 1: an argument out of range; 2: p is too close to 1. */
XEL_API double g01fmf_c(double p, double v, Integer ir, Integer* ifail);
XEL_API double g01fmf_f(double p, double v, Integer ir, Integer* ifail);

/* Two points around it and the probabilities there; ifail becomes 2 when there are none. */
XEL_API void g01fmz_c(double p, double v, Integer ir, double* q0, double* q1, double* p0, double* p1, Integer* ifail);
XEL_API void g01fmz_f(double p, double v, Integer ir, double* q0, double* q1, double* p0, double* p1, Integer* ifail);

/* For callers who integrate themselves: the probability is the integral of g01emy over the estimate s, and for each s
   over z from g01emx to g01emw; for a known standard deviation it is that of g01emz over all z. The first form takes
   the record (g01emz_c in comm->user_data), the second works on the last call of g01emf_f in the same thread. */
typedef struct Xel_RangeBlock {
    double q, ir, v;
    double c3;       /* v/2 ln v - ln Gamma(v/2) - (v/2 - 1) ln 2 */
    double c4;       /* where the integrand is cut: (1e-7 P(|Z| <= q s/2))^(1/(ir - 1)) for the largest s */
    double log_safe; /* logarithm of the smallest number */
    Integer others;  /* ir - 1 */
} Xel_RangeBlock;    /* v, c3, c4 and log_safe are 0 for a known standard deviation */
XEL_API double g01emw_c(double s, void* user);
XEL_API double g01emx_c(double s, void* user);
XEL_API double g01emy_c(double z, double s, void* user);
XEL_API double g01emz_c(double z, Xel_Comm* comm);
XEL_API double g01emw_f(double s);
XEL_API double g01emx_f(double s);
XEL_API double g01emy_f(double z, double s);
XEL_API double g01emz_f(double z);

/* ---- Deviates ----

   Normal: ifail 1 for p. t: 1 tail, 2 p, 3 df, 4 too close to 0, 5 not converged. The others: 1 for p, 2 for the
   parameters; x out of the range of numbers 3, for F and beta 4; not converged 4, for F and beta 3. */
XEL_API double g01faz_f(double p, Integer* ifail);
XEL_API double g01fbf_f(const char* tail, double p, double df, Integer* ifail, Integer tail_len);
XEL_API double g01fcf_f(double p, double df, Integer* ifail);
XEL_API double g01fdf_f(double p, double df1, double df2, Integer* ifail);
XEL_API double g01fef_f(double p, double a, double b, double tol, Integer* ifail);
XEL_API double g01fff_f(double p, double a, double b, double tol, Integer* ifail);

/* ---- Normal scores and the W test of normality ---- */

/* What the i-th smallest of n normal variables is on average. flag: 0, or XE_INTERNAL_ERROR and NaN without memory. */
XEL_API double g01day(Integer i, Integer n, Integer* flag);

/* g01dac; m, c, w and save aren't used. status: 0; 1, n < 1; 2, etol isn't positive; 3, errest exceeds it; 4, no
   memory. */
XEL_API void g01daz(Integer n, Integer m, double c[], double w[], double save[], double nscore[], double etol,
                    double* errest, Integer* status);

/* What g01dbc takes off the probability beyond the i-th largest of n, 1 <= i <= n/2, for small n. */
XEL_API double g01dbz(Integer i, Integer n);

/* The n/2 coefficients of g01ddc for 3 <= n <= 2000; coef has room for n. eps: what W can't fall below. flag is 0. */
XEL_API void g01ddy(Integer n, double coef[], double* eps, Integer* flag);

/* c[0] + c[1] t + ... + c[k] t^k */
XEL_API double g01ddz(const double c[], Integer k, double t);

/* ---- Steps of g01dhc ----

   kind is a letter: R ranks, N normal, B Blom's, T Tukey's, V van der Waerden's or S Savage's scores; tie: L lowest, H
   highest. Position k of the sorted sample belongs to x[idx[k - 1] - 1] and has the score r[k - 1]. flag: 0, or
   XE_INTERNAL_ERROR for another letter, or without memory. */

/* The scores without a look at ties: all of them; that of position i, not for N and S. */
XEL_API void g01dhz(const char* kind, Integer n, double r[], Integer* flag);
XEL_API double g01dht(const char* kind, Integer i, Integer n, Integer* flag);

/* Share those of equal observations: their mean; as tie says. */
XEL_API void g01dhy(Integer n, const double x[], double r[], const Integer idx[]);
XEL_API void g01dhw(const char* tie, Integer n, const double x[], double r[], const Integer idx[]);

/* Find scores and share those of equal observations: ranks and their means; scores of a kind, which is not N or S,
   as tie says. */
XEL_API void g01dhv(Integer n, const double x[], double r[], const Integer idx[]);
XEL_API void g01dhu(const char* tie, const char* kind, Integer n, const double x[], double r[], const Integer idx[],
                    Integer* flag);

/* Puts equal observations in random order, by the thread's generator. */
XEL_API void g01dhx(Integer n, const double x[], Integer idx[], Integer* flag);

#ifdef __cplusplus
}
#endif

#endif
