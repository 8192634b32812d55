/* Smoothing: splines, densities, running medians.

   Splines and the merging of ties take observations (x, y) with weights 1 / sigma^2, where sigma is the standard
   deviation (those of e02.h are 1 / sigma); all are 1 for NULL. */
#ifndef XEL_G10_H
#define XEL_G10_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Smoothing splines: the natural cubic splines g with the least
             sum w (y - g(x))^2 + lambda times the integral of g''^2,   lambda = rho s^3 n / (2 sum 1/w)
        for n >= 3 observations, x ascending, w > 0, and s the mean distance between neighbouring x ----

   rho = 0 interpolates, and a large rho leaves a straight line; rho doesn't depend on the units of x, y and w, but for
   the same curve seen at more points it has to grow with n^4. Results: the fitted values yhat; the residuals res =
   sqrt(w) (y - yhat) and the sum rss of their squares; df, the degrees of freedom left for them; the leverages h; and
   the coefficients of each cubic, yhat[i] + t (b + t (c + t d)) for t = x - x[i] from 0 to x[i + 1] - x[i], where c
   holds all b, then all c, then all d, n - 1 of each.
     XE_NOT_STRICTLY_INCREASING (merge ties with g10zac), XE_REAL_ARRAY_CONS: a weight */

/* The smoothing spline for a given rho >= 0. mode is Xel_SmoothFitFull, or Xel_SmoothFitPartial to go without the
   coefficients; after either, Xel_SmoothFitQuick is a partial fit for another rho. work has 9 n + 13 elements. */
XEL_API void g10abc(Xel_SmoothFitMode mode, Integer n, const double x[], const double y[], const double weights[],
                    double rho, double yhat[], double c[], double* rss, double* df, double res[], double h[],
                    double work[], XelError* fail);

/* The smoothing spline for the rho from 0 to u, found to a relative accuracy of tol, that minimises the weighted mean
   square of what cross-validation leaves (Xel_SmoothParamCV), or its generalised form (Xel_SmoothParamGCV), which crit
   receives; or for which the leverages have the sum crit (Xel_Smooth_Param_DF), 2 < crit <= n. The search takes at most
   maxcal >= 3 fits; u = n^4, tol = 0.001 and maxcal = 100 nearly always do well, but a crit near n, or x that grow by
   factors, need tol = 1e-6. A minimum that leaves next to nothing for the errors counts only where its generalised form
   is less than half of that at any other minimum.
     XE_G10AC_DF_RHO   no rho up to u leaves as few degrees of freedom as crit; there are no results
     XE_G10AC_CG_RHO   the minimum lies at u, perhaps because one that leaves fewer than 3 degrees of freedom didn't
                       count
     XE_G10AC_ACC, XE_G10AC_DF_TOL   maxcal or tol is too small; as after the one above, the results are those for rho
     XE_REAL (crit, u), XE_REAL_INT_ARG_CONS (crit), XE_REAL_MACH_PREC (tol), XE_2_REAL_ARG_LE (u <= tol),
     XE_ALLOC_FAIL */
XEL_API void g10acc(Xel_SmoothParamMethod method, Integer n, const double x[], const double y[], const double weights[],
                    double yhat[], double c[], double* rss, double* df, double res[], double h[], double* crit,
                    double* rho, double u, double tol, Integer maxcal, XelError* fail);

/* Makes n observations ready for the above: sorted by x, without those of weight 0, and with each group of x that are
   equal but for rounding errors replaced by its mean y and its total weight. There are nu of them; rss is the sum of
   squares within the groups. xu, yu and wu need arrays of their own.
     XE_REAL_ARRAY_CONS, XE_ARRAY_CONS: weights (a negative one, or none positive); XE_ALLOC_FAIL */
XEL_API void g10zac(Integer n, const double x[], const double y[], const double weights[], Integer* nu, double xu[],
                    double yu[], double wu[], double* rss, XelError* fail);

/* ---- Others ---- */

/* The density of a sample at ns >= 2 points t, better 256 or more, the middles of equal parts of the interval from low
   to high, by a normal kernel of standard deviation window / sqrt(2). No prime factor of ns may exceed 19
   (XE_C06_FACTORS). Values outside the interval add nothing to it, but count in n.
     XE_G10BA_INTERVAL   values are nearer than 3 window to an end, over which they reach to the other one; the results
                         are complete
     XE_REAL_ARRAY_CONS (x holds a NaN), XE_2_REAL_ARG_LE (high <= low), XE_REAL (high - low is not finite) */
XEL_API void g10bac(Integer n, const double x[], double window, double low, double high, Integer ns, double smooth[],
                    double t[], XelError* fail);

/* Smooths n > 6 equally spaced values by running medians, which an outlier doesn't disturb, and smooths what is left
   once more; rough is y - smooth. Take care of the names: Xel_4253H takes medians of 3 until nothing changes, twice
   splits plateaus of two and takes the medians again, and ends with weighted means (known as 3RSSH); Xel_3RSSH takes
   medians of 4, 2, 5 and 3 and then the weighted means (known as 4253H). XE_REAL_ARRAY_CONS: y holds a NaN. */
XEL_API void g10cac(Xel_SmootherKind smoother, Integer n, const double y[], double smooth[], double rough[],
                    XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
