/* The workers of the nonparametric tests that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_G08_H
#define XEL_INTERNAL_G08_H

#include "xel/g08.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The functions of xel/g08.h with a failure indicator. Letters are of either case; their lengths come last and are not
   read, but for dist of g08cbf_f. tail is L lower, U upper or T two-tailed. Numbers of ifail that are marked with
   "memory" say that there was none. */

/* ---- Location ---- */

/* ifail 1: n; 2: no pair differs. */
XEL_API void g08aaf_f(const double x[], const double y[], Integer n, Integer* s, Integer* non_tied, double* p,
                      Integer* ifail);

/* The first n1 of n values against the others; w receives the ranks. ifail 1: n; 2: n1; 3: memory. */
XEL_API void g08acf_f(const double x[], Integer n, Integer n1, double w[], Integer* i1, Integer* i2, double* p,
                      Integer* ifail);

/* Block j is column j of x, ix apart; w2 receives the sums of the k ranks. ifail 1: n; 2: ix; 3: k; 4: memory. */
XEL_API void g08aef_f(const double x[], Integer ix, Integer k, Integer n, double w1[], double w2[], double* fr,
                      double* p, Integer* ifail);

/* w receives the ranks. ifail 1: k; 2: an empty sample; 3: lx isn't the sum of l; 4: all equal; 5: memory. */
XEL_API void g08aff_f(const double x[], Integer lx, const Integer l[], Integer k, double w[], double* h, double* p,
                      Integer* ifail);

/* zeros is Y or N; wrk has 3 n elements. ifail 1: tail or zeros; 2: n; 3: all values are xme; 4: memory. */
XEL_API void g08agf_f(Integer n, const double x[], double xme, const char* tail, const char* zeros, double* w,
                      double* z, double* p, Integer* nnz, double wrk[], Integer* ifail, Integer tail_len,
                      Integer zeros_len);

/* Mann and Whitney's test with the probability of the normal distribution. ranks and wrk have n1 + n2 elements and
   receive the ranks and the values, those of x first; ties tells whether any are equal. ifail 1: n1 or n2; 2: tail; 3:
   all values are equal; 4: memory. */
XEL_API void g08ahf_f(Integer n1, const double x[], Integer n2, const double y[], const char* tail, double* u,
                      double* z, double* p, Boolean* ties, double ranks[], double wrk[], Integer* ifail,
                      Integer tail_len);

/* Exact probabilities of Mann and Whitney's statistic u, without and with ties. lwrk is at least n1 n2 / 2 + 1, and
   for m = min(n1, n2) and n = n1 + n2 at least (m + 1) m n + m - (m + 1) m (2 m + 1) / 3 + 1; iwrk has n + 2 m + 2
   elements, and receives the doubled ranks in ascending order. ifail 1: n1 or n2; 2: tail; 3: u; 4: lwrk; 5: memory. */
XEL_API void g08ajf_f(Integer n1, Integer n2, const char* tail, double u, double* p, double wrk[], Integer lwrk,
                      Integer* ifail, Integer tail_len);
XEL_API void g08akf_f(Integer n1, Integer n2, const char* tail, const double ranks[], double u, double* p, double wrk[],
                      Integer lwrk, Integer iwrk[], Integer* ifail, Integer tail_len);

/* The workers of these tests. Where memory is missing, the results are NaNs. */

/* Ranks of n values, and t as the sum over groups of g equal ones of (g^3 - g) / 12 for kind 1 and g (g - 1) / 2 for
   kind 2; for g08agy_f also (g - 1) g (2 g + 5) for kind 3 and (g - 1) g (g - 2) for kind 4. Larger kinds count as 2
   for g08aez_f; other ones give 0. */
XEL_API void g08aez_f(const double x[], double w[], Integer n, Integer kind, double* t);
XEL_API void g08agy_f(const double x[], double rank[], Integer n, Integer kind, double* t);

/* The probability that of m ascending scores > 0 those with a plus add up to v at most. */
XEL_API void g08agz_f(Integer m, const Integer s[], Integer v, double* p);

/* P(U <= v), 0 <= v <= n1 n2 / 2, without ties; and P(2 U <= v2) for n doubled ranks in ascending order in iwrk. */
XEL_API void g08ajz_f(Integer n1, Integer n2, Integer v, double* p, double w[], Integer lwrk);
XEL_API void g08akz_f(Integer n1, Integer n2, const Integer iwrk[], Integer n, Integer v2, double* p, double wrk[],
                      Integer lwrk);

/* ---- Goodness of fit ---- */

/* dist is UN, NO, GA, BE, BI, EX or PO, estima E or S, ntype 1 for d in either direction, 2 above and 3 below; sx
   receives the sorted values. ifail 1: n; 2: dist; 3: ntype; 4: estima; 5 to 9 as the codes of g08cbc from
   XE_G08CB_PARAM on. */
XEL_API void g08cbf_f(Integer n, const double x[], const char* dist, double par[], const char* estima, Integer ntype,
                      double* d, double* z, double* p, double sx[], Integer* ifail, Integer dist_len,
                      Integer estima_len);

/* ifail 1: n1 or n2; 2: ntype; 3: as XE_G08CD_CONV. */
XEL_API void g08cdf_f(Integer n1, const double x[], Integer n2, const double y[], Integer ntype, double* d, double* z,
                      double* p, double sx[], double sy[], Integer* ifail);

/* The probabilities of a distance d and more: of one sample in one direction, and of two in either. ifail 3: not
   converged. */
XEL_API double g08cbz_f(Integer n, double d);
XEL_API double g08cdz_f(Integer n1, Integer n2, double d, Integer* ifail);

/* dist is N, U, E, C, G, or A for the given probabilities. ifail 1: nclass; 2: dist; 3: npest; 4: ifreq; 5: cint
   doesn't ascend; 6: cint is negative; 7: par; 8: prob; 9 to 11 as the codes of g08cgc from XE_G08CG_FREQ on. */
XEL_API void g08cgf_f(Integer nclass, const Integer ifreq[], const double cint[], const char* dist, const double par[],
                      Integer npest, const double prob[], double* chisq, double* p, Integer* ndf, double expected[],
                      double contrib[], Integer* ifail, Integer dist_len);

/* P(X <= x) for N, E, C or G. ifail becomes 1 where that isn't found. */
XEL_API double g08cgz_f(const char* dist, double x, const double par[], Integer* ifail, Integer dist_len);

/* ---- Randomness ----

   cl is S for a whole sequence, or F, I and L for the first, an intermediate and the last piece of one. What is counted
   stays with the caller, the rest with the thread: one sequence at a time. Only S and L give a statistic. */

/* Stops at m runs, if m > 0; ncount and ex have maxr elements, cov columns ldcov >= maxr apart, wrk lwrk >= maxr (maxr
   + 5) / 2 + 1. ifail 1: cl; 2: n; 3: m; 4: maxr; 5: ldcov; 6: lwrk; 7 to 10 as the codes of g08eac, 10 for fewer than
   m runs. */
XEL_API void g08eaf_f(const char* cl, Integer n, const double x[], Integer m, Integer maxr, Integer* nruns,
                      Integer ncount[], double ex[], double cov[], Integer ldcov, double* chi, double* df, double* prob,
                      double wrk[], Integer lwrk, Integer* ifail, Integer cl_len);

/* The numbers of runs to expect in a sequence of ntot values, and their covariances. ifail 1: an argument. */
XEL_API void g08eaz_f(Integer ntot, Integer maxr, double ex[], double cov[], Integer ldcov, double wrk[], Integer lwrk,
                      Integer* ifail);

/* x' A^-1 x for the triangle U or L of A; work has n (n + 3) / 2 elements. ifail 1: an argument; 2: A isn't positive
   definite. */
XEL_API void g08eay_f(const char* uplo, Integer n, const double a[], Integer lda, const double x[], double* q,
                      double work[], Integer* ifail, Integer uplo_len);

/* ncount has msize columns ldc apart, wrk 2 lag elements. ifail 1: cl; 2: n; 3: msize; 4: lag; 5: ldc; 6: a value that
   isn't from 0 to 1; 7: no pairs; 8: as XE_G08EB_CELL. */
XEL_API void g08ebf_f(const char* cl, Integer n, const double x[], Integer msize, Integer lag, Integer ncount[],
                      Integer ldc, double* ex, double* chi, double* df, double* prob, double wrk[], Integer* ifail,
                      Integer cl_len);

/* ncount has the dimensions ldc, ldc and msize. ifail 1: cl; 2: n; 3: msize; 4: ldc; 5: a value that isn't from 0 to 1;
   6: no triplets; 7: as XE_G08EC_CELL. */
XEL_API void g08ecf_f(const char* cl, Integer n, const double x[], Integer msize, Integer ncount[], Integer ldc,
                      double* ex, double* chi, double* df, double* prob, Integer* ifail, Integer cl_len);

/* Stops at m gaps, if m > 0; ncount and ex have maxg elements. ifail 1: cl; 2: n; 3: m; 4: maxg; 5: rlo, rup or totlen;
   6 to 9 as the codes of g08edc. */
XEL_API void g08edf_f(const char* cl, Integer n, const double x[], Integer m, Integer maxg, double rlo, double rup,
                      double totlen, Integer* ngaps, Integer ncount[], double ex[], double* chi, double* df,
                      double* prob, Integer* ifail, Integer cl_len);

#ifdef __cplusplus
}
#endif

#endif
