/* Summaries of samples; distributions: tail probabilities, densities and deviates. */
#ifndef XEL_G01_H
#define XEL_G01_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Summaries ---- */

/* Mean, standard deviation, skewness and kurtosis (0 for a normal distribution), the smallest and the largest of n >= 1
   values and the sum of the weights wt >= 0, of which NULL stands for 1 each. Cases with the weight 0 don't count;
   nvalid do. With the sum W of the weights, sums of powers are divided by W - sum(wt^2) / W, so that a weight of 2
   isn't two cases.
     XE_CASES_ZERO  no case is left
     XE_CASES_ONE   just one: the deviation is 0 */
XEL_API void g01aac(Integer n, const double x[], const double wt[], Integer* nvalid, double* xmean, double* xsd,
                    double* xskew, double* xkurt, double* xmin, double* xmax, double* wsum, XelError* fail);

/* The minimum, the lower hinge, the median, the upper hinge and the maximum of n >= 5 values. A hinge is the median of
   a half, to which the middle value belongs if n is odd. */
XEL_API void g01alc(Integer n, const double x[], double res[], XelError* fail);

/* Counts n >= 1 values in num_class >= 2 classes with the num_class - 1 limits cint between them; a value that equals a
   limit, or misses it by a rounding error, belongs above it. cint ascends (Xel_ClassBoundaryUser, else
   XE_NOT_STRICTLY_INCREASING) or is computed (Xel_ClassBoundaryComp): limits at equal distances, so that all values lie
   between the first and the last one and the outer classes stay empty, or with two classes the middle of the range.
   XE_REAL_ARRAY_CONS: an x is no number, or infinite where cint is computed. */
XEL_API void g01aec(Integer n, const double x[], Integer num_class, Xel_ClassBoundary class_, double cint[],
                    Integer ifreq[], double* xmin, double* xmax, XelError* fail);

/* ---- Ranks and normal scores ---- */

/* What the 1st, 2nd, ..., n-th smallest of n >= 1 standard normal variables are on average. g01dac is accurate to
   nearly all digits; errest receives an estimate of the largest error, and XE_NORMAL_SCORE_EST tells that it is above
   etol > 0. g01dbc is faster, and accurate to some 4 decimals, beyond n = 2000 to 3 or 2. */
XEL_API void g01dac(Integer n, double nscore[], double etol, double* errest, XelError* fail);
XEL_API void g01dbc(Integer n, double nscore[], XelError* fail);

/* A score for each of n >= 1 observations x that depends only on its rank i:
     Xel_RankScores     i                                   Xel_TukeyScores    deviate of (i - 1/3) / (n + 1/3)
     Xel_NormalScores   that of g01dac                      Xel_WaerdenScores  deviate of i / (n + 1)
     Xel_BlomScores     deviate of (i - 3/8) / (n + 1/4)    Xel_SavageScores   1/n + 1/(n-1) + ... + 1/(n+1-i)
   Equal observations get the mean of the scores of their ranks (Xel_AverageTies), the first or the last one of these
   (Xel_LowestTies, Xel_HighestTies), or each its own, in random order from the generator of g05cac (Xel_RandomTies) or
   as they stand (Xel_IgnoreTies). Round x first where only rounding errors tell values apart, as 0.3 and 3 * 0.1. The
   score of a NaN is NaN. */
XEL_API void g01dhc(Xel_Scores scores, Xel_Ties ties, Integer n, const double x[], double rscore[], XelError* fail);

/* Are the sorted values x, ascending or descending, a sample from a normal distribution? 3 <= n <= 2000. wstat receives
   the statistic W of Shapiro and Wilk, at most 1, and pvalue the probability of one as small. coef, with room for n
   numbers, receives the coefficients, or for calc_coef = FALSE holds those of an earlier call with the same n. Both
   follow Royston's approximations of 1982; programs with his later ones give a W that differs by up to 0.09 and, from
   some 100 values on, notice long tails that this one misses.
     XE_ALL_ELEMENTS_EQUAL, XE_NON_MONOTONIC (not sorted) */
XEL_API void g01ddc(Integer n, const double x[], Boolean calc_coef, double coef[], double* wstat, double* pvalue,
                    XelError* fail);

/* tail says which probability of X at x is meant, or given:

       Xel_LowerTail       P(X <= x)            Xel_TwoTailSignif   P(|X| >= |x|)
       Xel_UpperTail       P(X >= x)            Xel_TwoTailConfid   P(|X| <= |x|)

   The last two are for the normal and Student's t distribution; others are refused (XE_BAD_PARAM). Degrees of freedom
   and parameters need not be whole numbers. An argument out of range ends in XE_REAL_ARG_LT, _LE, _GT or _GE and the
   result 0. Probabilities have nearly all digits in both tails, however far out. */

/* ---- Probabilities ---- */

/* The standard normal distribution. */
XEL_API double g01eac(Xel_TailProbability tail, double x, XelError* fail);

/* Student's t distribution with df >= 1 degrees of freedom. */
XEL_API double g01ebc(Xel_TailProbability tail, double t, double df, XelError* fail);

/* Chi-square with df > 0 degrees of freedom, x >= 0. */
XEL_API double g01ecc(Xel_TailProbability tail, double x, double df, XelError* fail);

/* P(X >= x) alone, for a whole number n >= 1 of degrees of freedom. */
XEL_API double g01bcc(double x, Integer n, XelError* fail);

/* F with df1 > 0 and df2 > 0 degrees of freedom, f >= 0. XE_PROBAB_CLOSE_TO_TAIL: one of the two tails is too small for
   a number; the result is 0 or 1. */
XEL_API double g01edc(Xel_TailProbability tail, double f, double df1, double df2, XelError* fail);

/* The gamma distribution of shape a > 0 and scale b > 0, with the density g^(a-1) e^(-g/b) / (b^a Gamma(a)); g >= 0. */
XEL_API double g01efc(Xel_TailProbability tail, double g, double a, double b, XelError* fail);

/* The beta distribution with 0 < a, b <= 1e6: P(X <= x), P(X >= x) and the density x^(a-1) (1-x)^(b-1) / B(a, b), for
   0 <= x <= 1; at both ends the density returned is 0. tol, the accuracy wanted, has no effect: the results are as
   accurate as the others here. XE_PROBAB_CLOSE_TO_TAIL: as for F, and density is 0. */
XEL_API void g01eec(double x, double a, double b, double tol, double* lower, double* upper, double* density,
                    XelError* fail);

/* ---- Counts ----

   P(X <= k), P(X > k) and P(X = k), all with nearly all their digits. XE_VARIANCE_TOO_LARGE: the variance is above
   1e6. */

/* The binomial distribution: the successes in n >= 0 trials of probability p, 0 < p < 1; 0 <= k <= n. */
XEL_API void g01bjc(Integer n, double p, Integer k, double* prob_le, double* prob_gt, double* prob_eq, XelError* fail);

/* The Poisson distribution with the mean rlamda, 0 < rlamda <= 1e6; k >= 0. */
XEL_API void g01bkc(double rlamda, Integer k, double* prob_le, double* prob_gt, double* prob_eq, XelError* fail);

/* The hypergeometric distribution: of n items l are marked, and m are drawn without putting any back; k of these are
   marked, max(0, l + m - n) <= k <= min(l, m). */
XEL_API void g01blc(Integer n, Integer l, Integer m, Integer k, double* prob_le, double* prob_gt, double* prob_eq,
                    XelError* fail);

/* ---- Non-central distributions: the probability P(X <= x) ----

   Sums of a series, to a relative accuracy of tol; a tol outside 1.1e-15 .. 1 stands for 1.1e-15. max_iter >= 1 bounds
   the terms on either side of the largest one; some 50 + 7 sqrt(lambda) are enough for full accuracy. So are all up to
   number max_iter, for chi-square up to lambda / 2 + max_iter, where less than tol follows. With too few the result is
   what they add up to, with XE_CONV. */

/* Chi-square with df >= 0 degrees of freedom and non-centrality lambda >= 0, not both 0; x >= 0. */
XEL_API double g01gcc(double x, double df, double lambda, double tol, Integer max_iter, XelError* fail);

/* F with 0 < df1 <= 1e6 and df2 > 0 degrees of freedom, 0 <= lambda <= 1416.79, f > 0. XE_PROB_F: the probability is
   too small for a number, and 0 is returned. */
XEL_API double g01gdc(double f, double df1, double df2, double lambda, double tol, Integer max_iter, XelError* fail);

/* The beta distribution with 0 < a, b <= 1e6, 0 <= lambda <= 1416.79, 0 <= x <= 1. XE_PROB_LIMIT: as XE_PROB_F. */
XEL_API double g01gec(double x, double a, double b, double lambda, double tol, Integer max_iter, XelError* fail);

/* Student's t with df >= 1 degrees of freedom and non-centrality delta, the mean of the numerator; lambda above is
   delta^2 here. XE_SERIES: too few terms; XE_PROBABILITY: the probability is too small for a number. The result is 0
   then. For t < 0 tol is relative to 1 - P, but a P below 0.01 has nearly all its digits. */
XEL_API double g01gbc(double t, double df, double delta, double tol, Integer max_iter, XelError* fail);

/* ---- Several normal variables ---- */

/* P(X <= a, Y <= b) for standard normal X and Y with the correlation rho, -1 <= rho <= 1. */
XEL_API double g01hac(double a, double b, double rho, XelError* fail);

/* P(X <= b) for Xel_LowerTail, P(X >= a) for Xel_UpperTail or P(a <= X <= b) for Xel_Central, element by element, where
   X has n normal variables with the means mu and the covariances sig[i * tdsig + j], of which j <= i is read; 1 <= n <=
   10. The limits that a tail doesn't need aren't read.
   From n = 3 on this is an integral, to a relative accuracy of tol > 0, with at most maxpts >= 4n pieces of work;
   0.001 and 2000 are a start, and each further digit takes some ten times as many. 1 - P is off by as much: it isn't
   accurate for a small probability.
     XE_POS_DEF    the covariances are not positive definite
     XE_ACC        maxpts was too small; the result is an approximation
     XE_ROUND_OFF  the same, but tol asks for too much */
XEL_API double g01hbc(Xel_TailProbability tail, Integer n, const double a[], const double b[], const double mu[],
                      const double sig[], Integer tdsig, double tol, Integer maxpts, XelError* fail);

/* ---- Deviates: the x that belongs to a probability p ---- */

/* The standard normal distribution, 0 < p < 1. g01cec takes P(X <= x). */
XEL_API double g01cec(double p, XelError* fail);
XEL_API double g01fac(Xel_TailProbability tail, double p, XelError* fail);

/* Student's t distribution, 0 < p < 1, df >= 1. From df = 3 on a formula with a relative error of up to 8e-5, mostly
   far less. XE_SOL_CLOSE_TO_ZERO: with one degree of freedom, p is 1/2 but for the last digits; the result is 0. */
XEL_API double g01fbc(Xel_TailProbability tail, double p, double df, XelError* fail);

/* The following take p = P(X <= x) and are accurate to nearly all digits. XE_PROBAB_CLOSE_TO_TAIL: x is out of the
   range of numbers; the result is 0. */

/* Chi-square, 0 <= p < 1, df > 0. */
XEL_API double g01fcc(double p, double df, XelError* fail);

/* F, 0 <= p < 1, df1 > 0 and df2 > 0. */
XEL_API double g01fdc(double p, double df1, double df2, XelError* fail);

/* The beta distribution, 0 <= p <= 1, 0 < a, b <= 1e6. tol has no effect. An x below the range of numbers is 0, with
   XE_RES_NOT_ACC. For a or b above 1e6 take F = g01fdc(p, 2a, 2b) and x = a F / (b + a F). */
XEL_API double g01fec(double p, double a, double b, double tol, XelError* fail);

/* The gamma distribution of shape a and scale b, 0 <= p < 1, 0 < a <= 1e6, b > 0. tol has no effect. */
XEL_API double g01ffc(double p, double a, double b, double tol, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
