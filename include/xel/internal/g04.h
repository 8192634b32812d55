/* Workers of the analysis of designed experiments. */
#ifndef XEL_INTERNAL_G04_H
#define XEL_INTERNAL_G04_H

#include "xel/g04.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- The cells of a cross-classification by m factors. Each function has two names ---- */

/* From a cell's index to its levels (tosub TRUE) and back. Both count from 1, and the first factor varies fastest in
   the index. cumlev[i] is the product of the numbers of levels of factors 0 to i. sub has the levels in the order of
   the factors, or reversed for factororder FALSE; on the way back it is in that order afterwards. ierr: 0; 1, the index
   is too large; 2, a level is. Numbers below 1 are not found out. */
XEL_API void g04cau(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index,
                    Integer sub[], Integer* ierr);
XEL_API void g04cau_f(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index,
                      Integer sub[], Integer* ierr);

/* Reverses m elements. */
XEL_API void g04cat(Integer a[], Integer m);
XEL_API void g04cat_f(Integer a[], Integer m);

/* ---- Analyses whose arguments are by columns (names in _f), or with work arrays of the caller's ----

   Letters may be of either case; their lengths come last and aren't read. wk and iwk aren't used. */

/* g04bbc with tdt >= 5 elements from one row of anova to the next. iblock < -1 stands for that many parallel blocks,
   and -1 to 1 for none. ifail is only written: 1, an argument; 2, n is no multiple of the blocks; 3, it; 4, y is
   constant; 5, no standard error or eigenvalues; 6, treatments and blocks can't be told apart; 7, nothing is left for
   the residual; 8, not all treatments can be compared, and the results are complete; 9, no memory. */
XEL_API void g04bbf(Integer n, const double y[], Integer iblock, Integer nt, const Integer it[], double* grandmean,
                    double blockmean[], double treatmean[], double anova[], Integer tdt, double c[], Integer tdc,
                    Integer reps[], double resid[], double effic[], double tol, Integer irdf, double wk[],
                    Integer* ifail);

/* g04bcc; table has ldt >= 6 and c ldc >= nt. ifail: 1, an argument; 2, it; 3, y is constant; 4 to 6, as 5 to 7 above;
   7, as 8 above; 8, no memory. */
XEL_API void g04bcf_f(Integer nrep, Integer nrow, Integer ncol, const double y[], Integer nt, const Integer it[],
                      double* gmean, double tmean[], double table[], Integer ldt, double c[], Integer ldc,
                      Integer irep[], double rpmean[], double rmean[], double cmean[], double r[], double ef[],
                      double tol, Integer irdf, double wk[], Integer* ifail);

/* g04dbc. type: T, B, D, L or S. ifail: 1, an argument; 2, a standard error isn't positive; 3, clevel is too close to 0
   or 1. */
XEL_API void g04dbf_f(const char* type, Integer nt, const double tmean[], double rdf, const double c[], Integer ldc,
                      double clevel, double cil[], double ciu[], Integer isig[], Integer* ifail, Integer type_len);

/* g04eac; x has ldx >= n. type: P, H, F, L or C (for all). ifail: 1, an argument; 2, v or ifact; 3, a polynomial
   vanishes; 4, no memory. */
XEL_API void g04eaf_f(const char* type, Integer n, Integer levels, const Integer ifact[], double x[], Integer ldx,
                      const double v[], double rep[], Integer* ifail, Integer type_len);

/* g04cac with arrays of the caller's: maxrows rows of anova, and as many elements of meanend and sediff; maxmeans of
   means and effects; nblock + 1 of blockmean; iwk has n + 3 nfac. ifail is only written: 1, a size; 2, the levels don't
   fit the data, or their results the arrays: tabrows, and the number of means in meanend[0], say what it takes; 3, y is
   constant; 4, nothing is left for the residual. */
XEL_API void g04caf_(Integer n, const double y[], Integer nfac, const Integer lfac[], Integer nblock, Integer inter,
                     Integer irdf, Integer maxrows, double anova[], Integer* tabrows, double means[], Integer maxmeans,
                     double effects[], Integer meanend[], double sediff[], double blockmean[], double resid[],
                     Integer iwk[], Integer* ifail);

/* ---- Steps of the analyses. Functions with two names are the same ---- */

/* Takes the means bmean of blocks of k plots out of r: |iblock| of them, interleaved for a negative iblock. bss and
   rss: the sums of squares that go and that stay. */
XEL_API void g04bby(Integer n, Integer iblock, Integer k, double r[], double bmean[], double* rss, double* bss);
XEL_API void g04bby_f(Integer n, Integer iblock, Integer k, double r[], double bmean[], double* rss, double* bss);

/* Takes tmean[it[i] - 1] out of r[i]; rss is what stays. */
XEL_API void g04bbz(Integer n, double r[], const Integer it[], Integer nt, const double tmean[], double* rss);
XEL_API void g04bbz_f(Integer n, double r[], const Integer it[], Integer nt, const double tmean[], double* rss);

/* The treatments' effects in blocks, |iblock| of them with k plots as above, or in nrep replicates of rows and
   columns, where these don't hold all treatments equally often. tmean: the totals of what the blocks leave, then the
   effects. c: as from g04bbc and g04bcc, for a residual mean square of 1. rank: how many differences can be told.
   Eigenvalues up to tol, for g04bbx as a share of the largest one, count as 0. wk isn't used. status: 0; -1, a
   difference has no standard error; -2, not all treatments can be compared, and the results are complete; -3, none
   can; -4, no eigenvalues; -5, no memory. */
XEL_API void g04bbx(Integer n, Integer iblock, Integer k, Integer nt, const Integer it[], double c[], Integer tdc,
                    const Integer reps[], double effic[], Integer* rank, double tmean[], double tol, double wk[],
                    Integer* status);
XEL_API void g04bcx_f(Integer n, Integer nrep, Integer nrow, Integer ncol, Integer nt, const Integer it[], double c[],
                      Integer ldc, const Integer irep[], double ef[], Integer* rank, double tmean[], double tol,
                      double wk[], Integer* status);

/* Takes weight / k times the number of pairs of plots that two treatments have in common blocks from the lower
   triangle of c, which is by columns. Without memory c[0] becomes a NaN. */
XEL_API void g04bcy_f(Integer iblock, Integer k, Integer nt, const Integer it[], double c[], Integer ldc,
                      double weight);

/* Takes a term of c cells, with as many of the n observations each, out of r; cell counts from 1. sums, of r over the
   cells, become the effects, and ysums, of the observations, their means. ss: the sum of squares that goes; sed: the
   standard error of a difference, for a residual mean square of 1. */
XEL_API void g04caw(Integer n, Integer c, double sums[], double ysums[], double* sed, double* ss, double r[],
                    const Integer cell[]);

/* Takes the means of b blocks of k neighbours out of r; bmean: those of y; bss: the sum of squares that goes. */
XEL_API void g04cax(Integer n, Integer b, Integer k, double r[], const double y[], double bmean[], double* bss);

/* The next choice of k of m factors, which mask marks by 1; after the last one comes the first. ierr: 0; 1, there is no
   other; 2, mask holds other numbers; 3, it doesn't mark k. */
XEL_API void g04cav(Integer m, Integer k, Integer mask[], Integer* ierr);

/* Steps of g04eaf_f: indicators of all levels, or of all but the first or the last one; Helmert's contrasts, where rep
   holds how often each level occurs, and then, but for the first one, the number of observations below it over its
   own. */
XEL_API void g04eax_f(Integer n, const Integer ifact[], Integer levels, Boolean all, Boolean first, double x[],
                      Integer ldx);
XEL_API void g04eay_f(Integer n, const Integer ifact[], Integer levels, double rep[], double x[], Integer ldx);

#ifdef __cplusplus
}
#endif

#endif
