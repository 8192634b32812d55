/* Tests that assume no distribution: location, dispersion, goodness of fit and randomness.

   Round computed values such as differences first: 0.8 - 0.5 and 0.3 are no tie, and p may be off by a factor of 2 or
   more. */
#ifndef XEL_G08_H
#define XEL_G08_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Location ----

   p is a probability under the hypothesis that there is no difference: small where the samples speak against it. Where
   a value is a NaN, so are the results. */

/* The sign test for n >= 1 pairs: s of the non_tied pairs that differ have x < y. p is the probability of at most so
   many, or for more than half of them of fewer, so that exchanging x and y gives 1 - p; for just half it is 0.5.
     XE_G08AA_NON_TIED  no pair differs */
XEL_API void g08aac(Integer n, const double x[], const double y[], Integer* s, double* p, Integer* non_tied,
                    XelError* fail);

/* The median test for two samples of n1 and n2 >= 1 values: i1 and i2 of them lie below the median of all, for an even
   number the lower of the two in the middle; equal ones count by the mean of their ranks. p is the probability of
   numbers as unequal in the same direction, exact for up to 40 values in all. For more it is that of a chi-square
   statistic, and so of both directions. Where no value lies below the median, p is 1. */
XEL_API void g08acc(Integer n1, const double x[], Integer n2, const double y[], Integer* i1, Integer* i2, double* p,
                    XelError* fail);

/* Friedman's test for k >= 2 treatments in n >= 1 blocks: x[i * tdx + j] is what treatment i gave in block j. p is the
   probability of a chi-square variable with k - 1 degrees of freedom above the statistic fr, which isn't corrected for
   ties: with them p is too large. */
XEL_API void g08aec(Integer k, Integer n, const double x[], Integer tdx, double* fr, double* p, XelError* fail);

/* The test of Kruskal and Wallis for k >= 2 samples, which stand one after the other in the lx values x; l has their
   sizes. p is the probability of a chi-square variable with k - 1 degrees of freedom above the statistic h, which is
   corrected for ties.
     XE_X_IDEN  all values are equal */
XEL_API void g08afc(Integer k, const Integer l[], const double x[], Integer lx, double* h, double* p, XelError* fail);

/* Wilcoxon's signed-rank test whether n >= 1 values have the median xme: w is the sum of the ranks of the positive
   differences x - xme by size, z the same as a normal variable, and nnz the number of differences that aren't 0. Those
   that are 0 get the lowest ranks (Xel_IncSignZerosY) or are left out (Xel_IncSignZerosN). p is the probability of a
   sum at most (Xel_LowerTail) or at least (Xel_UpperTail) as large, or as far from the mean (Xel_TwoTail), exact for
   nnz <= 80. Decimal numbers have rounding errors: a difference up to 2^-51 |xme| plus 1e-11 of the middle one's size
   is 0, and sizes that differ by no more than 2^-51 |xme| plus 1e-8 of them are equal. Where half of the differences or
   more are 0 but for rounding errors, or x comes from numbers over 10,000 times as large as the middle difference, or
   was stored as float, round x first.
     XE_G08AG_SAMP_IDEN  every value is xme */
XEL_API void g08agc(Integer n, const double x[], double xme, Xel_TailProbability tail, Xel_IncSignZeros zeros,
                    double* w, double* z, double* p, Integer* nnz, XelError* fail);

/* The test of Mann and Whitney for two samples of n1 and n2 >= 1 values: u is the number of pairs with x > y, of which
   equal ones count half, and z the same as a normal variable. p is the probability of a u at most (Xel_LowerTail) or at
   least (Xel_UpperTail) as large, or twice the one of these on u's side of the mean (Xel_TwoTail), from the normal
   distribution (Xel_CompProbApprox) or exact (Xel_CompProbExact). With ties the latter takes memory for up to
   n1 n2 min(n1, n2) numbers, and seconds from 300 values each on.
     XE_G08AH_SAMP_IDEN    all values are equal
     XE_MANN_WHITNEY_STAT  a value is a NaN; there is no exact probability */
XEL_API void g08amc(Integer n1, const double x[], Integer n2, const double y[], Xel_TailProbability tail,
                    Xel_CompProb exact, double* u, double* z, double* p, XelError* fail);

/* ---- Goodness of fit ---- */

/* The test of Kolmogorov and Smirnov whether n >= 3 values come from a distribution: d is the largest distance between
   its distribution function and the sample's, which lies above it (Xel_TestStatisticsDPos), below it
   (Xel_TestStatisticsDNeg) or either (Xel_TestStatisticsDAbs), z = sqrt(n) d, and p the probability of a larger one for
   a continuous distribution. For one side it is exact up to n = 100, then up to 4 % too large, and more below 0.001;
   for either side it is twice that, and at most 1.
     Xel_Uniform      between par[0] < par[1]
     Xel_Normal       with mean par[0] and variance par[1] > 0
     Xel_Gamma        of shape par[0] > 0 and scale par[1] > 0
     Xel_Beta         with the exponents par[0] - 1 and par[1] - 1, 0 < par <= 1e6
     Xel_Binomial     for par[0] trials, from 1 to 2147483647, with probability 0 < par[1] < 1
     Xel_Exponential  with rate par[0] > 0
     Xel_Poisson      with mean par[0], 0 < par[0] <= 1e6; here and for Xel_Binomial values are cut to whole numbers
   They are given in par (Xel_ParaSupplied), or all but the number of trials are estimated from the values and returned
   there (Xel_ParaEstimated), those of Xel_Gamma and Xel_Beta from mean and variance. p is far too large then, since
   they suit the values: for a normal distribution take g01ddc.
     XE_G08CB_PARAM     parameters out of their range, also estimated ones
     XE_G08CB_DATA      a value that the distribution doesn't have; or nothing but zeros to estimate from
     XE_G08CB_SAMPLE    two parameters to estimate from equal values
     XE_G08CB_VARIANCE  a binomial variance above 1e6 */
XEL_API void g08cbc(Integer n, const double x[], Xel_Distributions dist, double par[], Xel_ParaEstimation estima,
                    Xel_TestStatistics dtype, double* d, double* z, double* p, XelError* fail);

/* The test of Kolmogorov and Smirnov for two samples of n1 and n2 >= 1 values: does the distribution function of x
   lie above that of y (Xel_TestStatisticsDPos), below it or either? z = sqrt(n1 n2 / (n1 + n2)) d; p for either is
   exact for n1 n2 <= 10000 and values that all differ, too large with ties, and for larger n1 n2 mostly too small, by
   up to 30 %; p for one side is half of that: right near 0, and too small elsewhere.
     XE_G08CD_CONV  d is so small that p, which is 1, or 0.5 for one side, is only a bound */
XEL_API void g08cdc(Integer n1, const double x[], Integer n2, const double y[], Xel_TestStatistics dtype, double* d,
                    double* z, double* p, XelError* fail);

/* The chi-square test whether the frequencies ifreq of nclass >= 2 classes fit a distribution. The nclass - 1 limits
   between the classes cint ascend; the first and the last class are open. dist is Xel_Normal, Xel_Uniform,
   Xel_Exponential or Xel_Gamma with the parameters of g08cbc, Xel_ChiSquare with par[0] degrees of freedom, or
   Xel_UserProb with the probabilities prob of the classes, which nothing else reads; cint may be NULL then. npest of
   the parameters, less than nclass - 1, were estimated from the same data. p is the probability of a chi-square
   variable with ndf = nclass - npest - 1 degrees of freedom above chisq, which is the sum of contrib,
   (ifreq - expected)^2 / expected.
     XE_ARRAY_INPUT      parameters out of their range
     XE_G08CG_FREQ       a class isn't empty that ought to be; there is no p
     XE_G08CG_CLASS_VAL  less than 1 is expected in a class: the results are complete, but p is rough */
XEL_API void g08cgc(Integer nclass, const Integer ifreq[], const double cint[], Xel_Distributions dist,
                    const double par[], Integer npest, const double prob[], double* chisq, double* p, Integer* ndf,
                    double expected[], double contrib[], XelError* fail);

/* ---- Randomness of a sequence ----

   prob is the probability of a chi-square variable with df degrees of freedom above the statistic chi. */

/* Runs up: nruns stretches of ascending values are complete, and their lengths 1, 2, ..., max_run or more, are as
   frequent as in a random order? 1 <= max_run < n, n >= 3.
     XE_G08EA_TIE          neighbours are equal, or one is a NaN
     XE_G08EA_RUNS_LENGTH  the runs have fewer than max_run values in all
     XE_G08EA_COVAR        max_run is too large for the length of the sequence */
XEL_API void g08eac(Integer n, const double x[], Integer max_run, Integer* nruns, double* chi, double* df, double* prob,
                    XelError* fail);

/* Pairs of values from 0 to 1 that stand lag apart, 1 <= lag < n: are they as frequent in each of the max_count^2 equal
   cells of the unit square, max_count > 1? No value is in two pairs.
     XE_G08EB_CELL  5 pairs or fewer are expected in a cell: the results are complete, but prob is rough */
XEL_API void g08ebc(Integer n, const double x[], Integer max_count, Integer lag, double* chi, double* df, double* prob,
                    XelError* fail);

/* The test of g08ebc for triplets of neighbours, n >= 3, and the max_count^3 cells of the unit cube.
     XE_G08EC_CELL  as XE_G08EB_CELL */
XEL_API void g08ecc(Integer n, const double x[], Integer max_count, double* chi, double* df, double* prob,
                    XelError* fail);

/* Gaps between the values strictly inside lower < upper: are the lengths 0, 1, ..., max_gap - 1 or more as frequent as
   for independent values spread evenly over a range that is length > upper - lower wide? 2 <= max_gap <= n. Only the
   first num_gaps <= n gaps count if that is positive. The first gap begins with the sequence.
     XE_G08ED_GAPS_ZERO    there is no gap, and no result
     XE_G08ED_FREQ_ZERO    a length occurs that has no chance; there is no prob
     XE_G08ED_GAPS         fewer than num_gaps gaps; the results are those of all there are
     XE_G08ED_FREQ_LT_ONE  less than 1 is expected for a length: the results are complete, but prob is rough */
XEL_API void g08edc(Integer n, const double x[], Integer num_gaps, Integer max_gap, double lower, double upper,
                    double length, double* chi, double* df, double* prob, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
