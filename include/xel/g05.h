/* Random numbers.

   Each thread draws from a multiplicative congruential generator of its own, x := 13^13 x mod 2^60. All begin alike, so
   that a program repeats its numbers from run to run until it seeds them otherwise. Uniform variates are the same on
   every machine. */
#ifndef XEL_G05_H
#define XEL_G05_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- The calling thread's generator ---- */

/* Seeds it, from a number (whose sign doesn't count) or from the clock: differently at each call in a process.
   Evenly spaced seeds give sequences that depend on each other: with the seeds 1, 2 and 3 the first numbers u, v and w
   have a whole u - 2 v + w, and so have all that follow. Draw the seeds of several threads or runs with g05dyc instead,
   from 1 to 2147483647. */
XEL_API void g05cbc(Integer seed);
XEL_API void g05ccc(void);

/* Resets it to where every thread begins. */
XEL_API void g05cxc(void);

/* Saves it into two arrays and restores it from them, in this thread or another. Arrays that have been changed are
   refused with XE_STATE_CORRUPT. */
XEL_API void g05cfc(Integer istate[9], double xstate[4]);
#define xel_save_random_state g05cfc
XEL_API void g05cgc(const Integer istate[9], const double xstate[4], XelError* fail);

/* ---- One variate ---- */

XEL_API double g05cac(void);                  /* uniform between 0 and 1, never either of them */
XEL_API double g05dac(double a, double b);    /* uniform between a and b, in either order */
XEL_API double g05dbc(double a);              /* exponential with mean |a| */
XEL_API double g05ddc(double a, double b);    /* normal with mean a and standard deviation b */
XEL_API double g05dfc(double a, double b);    /* Cauchy with median a and semi-interquartile range b */
XEL_API Integer g05dyc(Integer i, Integer j); /* an integer from i to j, in either order */

/* Gamma with shape g >= 0, a multiple of one half up to 2^30 - 1/2, and scale h >= 0. Returns 0 on failure. Its time
   grows with g, that of g05ffc doesn't. */
XEL_API double g05dgc(double g, double h, XelError* fail);

/* Poisson with mean lambda. Sets flag to 0; or to 1 for a mean that is not positive, to 2 for one above 2^30 - 1/2,
   when it prints a message on standard output and returns 0. */
XEL_API Integer g05drc(double lambda, Integer* flag);

/* ---- Discrete distributions by table ----

   A reference vector is set up once for a distribution and then gives any number of variates, in any thread. It is
   allocated for the caller, who frees it with x04bdc. */

XEL_API Integer g05eyc(const double r[]); /* one variate from reference vector r */

/* Poisson with mean t, from 0 to 2147152327. */
XEL_API void g05ecc(double t, double** r, XelError* fail);

/* Binomial: n >= 0 trials with probability p, from 0 to 1. */
XEL_API void g05edc(Integer n, double p, double** r, XelError* fail);

/* The values ip1, ip1 + 1, ..., all of them Integers, with the np >= 1 probabilities p (df = Xel_PDF) or cumulative
   probabilities p (Xel_CDF). Refuses p if it is negative or decreases or is all zero. If it doesn't end at 1 the
   failure is XE_PROB_NOT_ONE, but r is complete, with the probabilities scaled. Start with r = NULL and free it after a
   failure too. */
XEL_API void g05exc(const double p[], Integer np, Integer ip1, Integer df, double** r, XelError* fail);

/* ---- Vectors ---- */

/* n variates x; those without a record do nothing for n <= 0. */
XEL_API void g05fac(double a, double b, Integer n, double x[]);                 /* uniform between a and b */
XEL_API void g05fdc(double a, double b, Integer n, double x[]);                 /* normal, mean a, deviation b */
XEL_API void g05fec(double a, double b, Integer n, double x[], XelError* fail); /* beta with shapes a, b > 0 */
XEL_API void g05ffc(double a, double b, Integer n, double x[], XelError* fail); /* gamma, shape a > 0, scale b > 0 */

/* Multivariate normal: g05eac sets up the reference vector r for mean a and covariance matrix c, n by n with element
   i, j at c[i tdc + j], of which the upper triangle is read; free r with x04bdc, also after a failure. c must be
   positive semi-definite and not zero. Its diagonal is raised a little to withstand rounding errors: by about n eps of
   its largest element, with eps from 0 (as little as will do) to 0.1/n. g05ezc draws one vector z of n elements. */
XEL_API void g05eac(const double a[], Integer n, const double c[], Integer tdc, double eps, double** r, XelError* fail);
XEL_API void g05ezc(double z[], const double r[]);

/* ---- Permutations and samples ---- */

/* Permutes index[0 .. n-1] at random. */
XEL_API void g05ehc(Integer index[], Integer n, XelError* fail);

/* Copies m of the n elements of ia to iz, chosen at random and in their order. */
XEL_API void g05ejc(const Integer ia[], Integer n, Integer iz[], Integer m, XelError* fail);

/* ---- Time series ---- */

/* n values w of the series y_t = mean + u_t - theta_1 u_{t-1} - ... - theta_q u_{t-q}, where u_t = phi_1 u_{t-1} + ...
   + phi_p u_{t-p} + e_t and the e_t are independent normal with mean 0 and variance vara > 0. r, of 2 p + 2 q + 6 +
   max(p, q + 1) elements, keeps where the series stands: with start = TRUE a new one begins, with FALSE the one that r
   belongs to goes on, and all the other arguments but n must be the same.
     XE_STATIONARITY           the autoregression isn't stationary
     XE_START_P_Q, XE_REF_VEC  r doesn't belong to this series */
XEL_API void g05hac(Boolean start, Integer p, Integer q, const double phi[], const double theta[], double mean,
                    double vara, Integer n, double w[], double r[], XelError* fail);

/* num >= p + q + 1 values of a series whose variance follows its past: gen_series[t] is normal with mean 0 and variance

     cond_var[t] = alpha_0 + A_1(e_{t-1}) + ... + A_q(e_{t-q}) + beta_1 h_{t-1} + ... + beta_p h_{t-p}

   of the values e and the variances h before; theta holds alpha_0, ..., alpha_q, beta_1, ..., beta_p, q >= 1. With
   fcall = Xel_Garch_Fcall_True a new series begins, from values 0 and variances alpha_0, far too calm at first: leave
   out some hundred values. With Xel_Garch_Fcall_False the one that lag_state, of 2 (p + q + 1) elements, belongs to
   goes on.
     g05hkc  A_i(e) = alpha_i (e + gamma)^2
     g05hlc  A_i(e) = alpha_i (|e| + gamma e)^2
     g05hmc  A_i(e) = alpha_i e^2, but (alpha_i + gamma) e^2 for e < 0; alpha_i + gamma >= 0
   The series ends where there is no such variance, and lag_state is of no use then:
     XE_BAD_PARAM        theta makes one that isn't positive
     XE_OVERFLOW_LIKELY  one is out of range: the series grows without bound */
XEL_API void g05hkc(Integer num, Integer p, Integer q, const double theta[], double gamma, double cond_var[],
                    double gen_series[], Xel_GarchFirstCall fcall, double lag_state[], XelError* fail);
XEL_API void g05hlc(Integer num, Integer p, Integer q, const double theta[], double gamma, double cond_var[],
                    double gen_series[], Xel_GarchFirstCall fcall, double lag_state[], XelError* fail);
XEL_API void g05hmc(Integer num, Integer p, Integer q, const double theta[], double gamma, double cond_var[],
                    double gen_series[], Xel_GarchFirstCall fcall, double lag_state[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
