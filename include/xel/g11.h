/* Tables of classified observations.

   A cross-classification has nfac factors; factor[i * tdf + f], tdf >= nfac, is the level of factor f for observation
   i, from 1 to lfac[f]. The factors with sf[f] > 0, which must have at least 2 levels, are the table's ndim dimensions,
   idim receives their numbers of levels, and its ncells cells lie in table as in a C array with these dimensions;
   without any there is one cell. table and icount, which receives the number of observations in each cell, have room
   for maxt cells. Weights wt are not negative, and what has the weight 0 isn't counted.
     XE_MAXT   there are more than maxt cells
     XE_2_INT_ARRAY_CONS, XE_2D_INT_ARRAY_CONS, XE_2D_1D_INT_ARRAYS_CONS: sf, lfac or factor; XE_REAL_ARRAY_CONS: wt;
     XE_ALLOC_FAIL */
#ifndef XEL_G11_H
#define XEL_G11_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Whether the rows and columns of a table of counts nobst, nrow, ncol >= 2, are independent. expt receives the expected
   counts and chist the contributions of the cells to chi, all with the trailing dimension tdt >= ncol; chi is the
   chi-square statistic, g the one of the likelihood ratio, df their degrees of freedom, and prob the probability of a
   chi at least as large. For 2 by 2 cells chi, but not chist, has Yates' correction, and up to a total of 40 prob comes
   from Fisher's exact test: twice the smaller tail, at most 1 (others add up all tables that are no more probable).
   Leave out empty rows and columns, which count in df.
     XE_LOW_EXPECTED_FREQ   no more than half a case is expected in some cell; the results are complete
     XE_TABLE_DEGENERATE    a row or column of a 2 by 2 table is empty
     XE_2D_INT_ARR_ELEM (a negative count), XE_2D_INT_ARR_ELEMS (no cases) */
XEL_API void g11aac(Integer nrow, Integer ncol, const Integer nobst[], Integer tdt, double expt[], double chist[],
                    double* prob, double* chi, double* g, double* df, XelError* fail);

/* A table of numbers of observations (Xel_TableStatsNObs), or of the totals (Xel_TableStatsTotal), averages
   (Xel_TableStatsAv), variances (Xel_TableStatsVar), largest (Xel_TableStatsLarge) or smallest values
   (Xel_TableStatsSmall) of y, from n >= 2 observations. Xel_TableUpdateI begins a table. Further observations are added
   with Xel_TableUpdateU; table, ncells, icount and auxt (2 maxt elements, for averages and variances alone) are then as
   the call before left them. weight is Xel_NoWeights, or for wt w either Xel_Weights or Xel_Weightsvar, which differ in
   the divisor of a variance: the sum of w, or the number of observations, less 1. Empty cells hold 0.
     XE_VAR_DIV         a cell has no such divisor, and holds minus its sum of squares; the table is complete
     XE_G11BA_CHANGED   the arrays to be updated are not those of an earlier call
     XE_WT_ARGS         there are no weights */
XEL_API void g11bac(Xel_TableStats stat, Xel_TableUpdate update, Xel_WeightMode weight, Integer n, Integer nfac,
                    const Integer sf[], const Integer lfac[], const Integer factor[], Integer tdf, const double y[],
                    const double wt[], double table[], Integer maxt, Integer* ncells, Integer* ndim, Integer idim[],
                    Integer icount[], double auxt[], XelError* fail);

/* A table of percentiles of y, 0 < percnt < 100. Those of a discrete variable (Xel_TabulateVarDiscr) are one of its
   values or the mean of two neighbours; 50 gives the usual medians. Those of a continuous one (Xel_TabulateVarCont) are
   interpolated: each ascending value stands in the middle of its weight (1 for NULL), and the percentile at percnt/100
   of the last one's place, for 50 a quarter of a place below the middle; equal values count in ascending order of their
   weights.
     XE_CELL_EMPTY   a cell is empty, and holds 0; the table is complete */
XEL_API void g11bbc(Xel_TabulateVar type, Integer n, Integer nfac, const Integer sf[], const Integer lfac[],
                    const Integer factor[], Integer tdf, double percnt, const double y[], const double wt[],
                    double table[], Integer maxt, Integer* ncells, Integer* ndim, Integer idim[], Integer icount[],
                    XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
