/* Estimates from samples: two means compared, location and scale in spite of outliers. */
#ifndef XEL_G07_H
#define XEL_G07_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The t test for the means of two samples of nx and ny >= 2 values, given their means and standard deviations xstd and
   ystd > 0, and the confidence interval from dl to du of the difference xmean - ymean, 0 < clevel < 1. The populations
   have the same variance (Xel_PopVarEqual) or need not have it (Xel_PopVarNotEqual; df is no whole number then).
   tail is Xel_TwoTail, or Xel_LowerTail or Xel_UpperTail for the probability of a t at most or at least as large.
     XE_INTERNAL_ERROR  clevel is too small for one degree of freedom; there is no interval */
XEL_API void g07cac(Xel_TailProbability tail, Xel_PopVar equal, Integer nx, Integer ny, double xmean, double ymean,
                    double xstd, double ystd, double clevel, double* t, double* df, double* prob, double* dl,
                    double* du, XelError* fail);

/* The median of n >= 2 values, the median mad of their distances from it (for an even n the lower of the two in the
   middle), and sd = mad / 0.6745, which estimates a normal distribution's standard deviation. sorted receives the
   values in ascending order. */
XEL_API void g07dac(Integer n, const double x[], double sorted[], double* median, double* mad, double* sd,
                    XelError* fail);

/* Location theta and scale sigma of n >= 2 values, not all equal, as M-estimates: theta solves sum
   psi((x - theta) / sigma) = 0. With Xel_SigmaSimul sigma is estimated too, so that chi((x - theta) / sigma) has the
   mean that it has for a normal distribution; with Xel_SigmaBypas it stays as it is. On entry theta and sigma are where
   to start; for sigma <= 0 that is the median and sd of g07dac, and sorted receives the sorted values. Set both before
   each call, or Xel_SigmaBypas keeps the sigma of other data.
     psi(t)  Xel_Lsq        t
             Xel_HuberFun   t, but at most c > 0 in size
             Xel_HampelFun  t up to h1, then h1 up to h2, falling to 0 at h3; 0 <= h1 <= h2 <= h3, h3 > 0
             Xel_AndrewFun  sin t up to pi
             Xel_TukeyFun   t (1 - t^2)^2 up to 1
     chi(t)  t^2 / 2 for Xel_Lsq, else at most dchi^2 / 2; dchi > 0 also where sigma stays
   Xel_TukeyFun and Xel_AndrewFun are narrow, and the first leaves out a third of good data. So fit with Xel_HuberFun,
   c = 1.345, then go on from its theta with Xel_SigmaBypas and 6.95 times the median of |rs|, or 1.99 times for
   Xel_AndrewFun, again and again until theta stays, some 50 times at most.
   Steps are repeated until both change by less than tol > 0, or tol * sigma if sigma is above 1 or below 100 tol, at
   most maxit times; nit receives the number of steps and rs the residuals x - theta.
     XE_TOO_MANY          maxit was too small; the results are those of the last step
     XE_ESTIM_SIGMA_ZERO  sigma is 0, as where more than half the values are equal; theta is what it was then
     XE_WINS_RES_ZERO     every psi is 0: sigma is too small for the data
     XE_ALL_ELEMENTS_EQUAL */
XEL_API void g07dbc(Xel_SigmaEst sigma_est, Integer n, const double x[], Xel_PsiFun psifun, double c, double h1,
                    double h2, double h3, double dchi, double* theta, double* sigma, Integer maxit, double tol,
                    double rs[], Integer* nit, double sorted[], XelError* fail);

/* The means of n >= 2 values after the k = alpha n smallest and largest ones, rounded down, have been left out (tmean)
   or replaced by their nearest neighbours left (wmean), and the sums of squares about them, both with the outer values
   replaced, divided by n^2 (tvar, wvar). The standard error of tmean is sqrt(n wvar / (n - 1)) / (1 - 2 k / n). 0 <=
   alpha < 0.5. sorted receives the values in ascending order. */
XEL_API void g07ddc(Integer n, const double x[], double alpha, double* tmean, double* wmean, double* tvar, double* wvar,
                    Integer* k, double sorted[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
