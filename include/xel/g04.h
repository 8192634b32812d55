/* Designed experiments: the analysis of variance, and what it says about the treatments.

   An analysis leaves a table with rows of five: degrees of freedom, sum of squares, mean square, the F statistic, and
   the probability of one at least as large; what doesn't apply is 0. Levels and treatments count from 1. irdf is the
   number of degrees of freedom that the total lacks, for a mean and for missing plots that were filled in; 0 stands for
   1. Infinities and NaNs in y are refused: XE_REAL_ARRAY_CONS.

   Where plots are lost, leave them out and fit a regression, g02dac, to dummy variables that g04eac makes of the
   factors: what rss grows by without those of a factor is its sum of squares. */
#ifndef XEL_G04_H
#define XEL_G04_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- One factor with nt treatments; it[i] is that of plot i, and is not read for nt = 1 ----

   c, with tdc >= nt, receives the variances of the treatment effects, their covariances above the diagonal, and beneath
   it the standard errors of the differences between treatment means. effic: 1 for each treatment where every block, row
   and column has all of them equally often; otherwise the means are adjusted, and these are the design's efficiency
   factors, ascending: the first is always 0, as are others whose eigenvalues do not exceed tol (0 stands for 1e-5).
   Being divided by the mean of reps, they may exceed 1 where these differ. reps: how often each treatment occurs.
   With nt = 1 the residual's row of anova is 0. */

/* n plots in iblock >= 2 blocks of the same size, one after the other (Xel_SerialBlocks) or in turn
   (Xel_ParallelBlocks: plots 0, iblock, 2 iblock... are the first block), or completely randomised (Xel_NoBlocks;
   iblock and blockmean are not used). tol is relative to the largest eigenvalue. Rows of anova: blocks, treatments,
   residual, total.
     XE_G04BB_DESIGN   not all treatments can be compared with each other; the results are complete
     XE_G04BB_TREAT    treatments and blocks can't be told apart; only the rows for blocks and total are set
     XE_G04BB_RES_DF   nothing is left for the residual, neither degrees of freedom nor, as in a perfect fit, more than
                       rounding errors; there is no F, and c belongs to errors of variance 1
     XE_ARRAY_CONSTANT, XE_IT_ARRAY (a treatment doesn't occur), XE_INTARR, XE_INT, XE_INT_2, XE_G04BB_STDERR,
     XE_G04BB_CONV, XE_ALLOC_FAIL */
XEL_API void g04bbc(Integer n, const double y[], Xel_BlockLayout blocks, Integer iblock, Integer nt, const Integer it[],
                    double* grandmean, double blockmean[], double treatmean[], double anova[], double c[], Integer tdc,
                    Integer reps[], double resid[], double effic[], double tol, Integer irdf, XelError* fail);

/* nrep rectangles of nrow >= 2 rows and ncol >= 2 columns of plots, in y row by row. tol is absolute. Rows of anova:
   replicates, rows, columns, treatments, residual, total. repmean is set for nrep > 1; rowmean (nrep * nrow) and
   colmean (nrep * ncol) are the means less that of the replicate plus the grand mean.
     XE_G04BC_DISCON, XE_G04BC_REPS, XE_G04BC_RESD   as the three above
     XE_ARRAY_CONSTANT, XE_ARRAY_CONS (it), XE_G04BC_ST_ERR, XE_ALLOC_FAIL */
XEL_API void g04bcc(Integer nrep, Integer nrow, Integer ncol, const double y[], Integer nt, const Integer it[],
                    double* grandmean, double treatmean[], double anova[], double c[], Integer tdc, Integer reps[],
                    double repmean[], double rowmean[], double colmean[], double resid[], double effic[], double tol,
                    Integer irdf, XelError* fail);

/* Confidence intervals for the differences of nt >= 2 means, given their standard errors c and the residual's degrees
   of freedom rdf >= 1, as the analyses above return them. Difference i (i - 1) / 2 + j is treatmean[i] - treatmean[j],
   i > j; signif is 1 where 0 lies outside its interval. All of them hold at once with the probability clevel, 0 <
   clevel < 1, by the method of Tukey (Xel_TukeyInterval), Bonferroni (Xel_BonferroniInterval), Dunn and Sidak
   (Xel_DunnInterval) or Scheffe (Xel_ScheffeInterval); for Xel_FisherInterval each one does by itself.
     XE_STUDENTIZED_STAT, XE_INTERNAL_ERROR: clevel is too close to 0 or 1; XE_2D_REAL_ARRAY_CONS: an error is not
     positive; XE_REAL */
XEL_API void g04dbc(Xel_IntervalMethod type, Integer nt, const double treatmean[], double rdf, const double c[],
                    Integer tdc, double clevel, double lower[], double upper[], Integer signif[], XelError* fail);

/* ---- Several factors, and every combination of their levels equally often ----

   Factor f has lfac[f] >= 2 levels. y holds nblock blocks one after the other (0 and 1: there are none), each with
   every combination equally often; the last factor varies fastest, and replicates lie together. Interactions of up to
   inter factors are looked at, 0 <= inter <= nfac; the others count as residual.

   The arrays are allocated here and released by g04czc, also after a failure. Rows of anova: blocks, each main effect,
   interactions of two factors (0 and 1, 0 and 2, ..., 1 and 2, ...), of three, and so on, residual, total: tabrows in
   all. means and effects hold a value for each level or cell of a term after the other, the last factor fastest; those
   of term t end before [meanend[t]], and sediff[t] is the standard error of the difference of two of its means.
   blockmean is the grand mean followed by the blocks' means.
     XE_G04CA_RES_DF   nothing is left for the residual; there are no mean squares and no F, and sediff is to be
                       multiplied by the deviation
     XE_PLOT_TREAT     the combinations don't fill the blocks
     XE_ARRAY_CONSTANT, XE_INTARR, XE_INT_2, XE_ALLOC_FAIL */
XEL_API void g04cac(Integer n, const double y[], Integer nfac, const Integer lfac[], Integer nblock, Integer inter,
                    Integer irdf, Integer* tabrows, double** anova, double** means, Integer* nmeans, double** effects,
                    Integer** meanend, double** sediff, double** blockmean, double resid[], XelError* fail);
XEL_API void g04czc(double** anova, double** means, double** effects, Integer** meanend, double** sediff,
                    double** blockmean);

/* ---- Factors in a regression ----

   A row of x for each of n observations, whose levels are factor[i]; reps counts them, and every level must occur.
   There are levels - 1 columns, for Xel_AllLevels one more:
     Xel_AllLevels    1 for its level, 0 elsewhere
     Xel_FirstLevel, Xel_LastLevel   the same without a column for the first or the last level
     Xel_Helmert      contrasts of each level with those before it, weighted by reps, so that columns add up to 0
     Xel_Poly         orthonormal polynomials of degree 1, 2, ... in the levels' values v, which are read for it alone
     XE_G04EA_ORTHO_POLY   values of v are too close together; XE_G04EA_LEVELS, XE_ARRAY_CONS (v), XE_INT_ARRAY_CONS,
     XE_ALLOC_FAIL */
XEL_API void g04eac(Xel_DummyType type, Integer n, Integer levels, const Integer factor[], double x[], Integer tdx,
                    const double v[], double reps[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
