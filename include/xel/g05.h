/* Random numbers.

   Each thread draws from a generator of its own, x := 13^13 x mod 2^60. All begin alike, so that a program repeats its
   numbers from run to run until it seeds them otherwise. Uniform variates are the same on every machine. */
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
XEL_API void g05cgc(const Integer istate[9], const double xstate[4], XelError* fail);

/* ---- One variate ---- */

XEL_API double g05cac(void);                  /* uniform between 0 and 1, never either of them */
XEL_API double g05dac(double a, double b);    /* uniform between a and b, in either order */
XEL_API double g05dbc(double a);              /* exponential with mean |a| */
XEL_API double g05ddc(double a, double b);    /* normal with mean a and standard deviation b */
XEL_API double g05dfc(double a, double b);    /* Cauchy with median a and semi-interquartile range b */
XEL_API Integer g05dyc(Integer i, Integer j); /* an integer from i to j, in either order */

/* Gamma with shape g >= 0, a multiple of one half up to 2^30 - 1/2, and scale h >= 0. Returns 0 on failure. */
XEL_API double g05dgc(double g, double h, XelError* fail);

/* Poisson with mean lambda. Sets flag to 0; or to 1 for a mean that is not positive, to 2 for one above 2^30 - 1/2,
   when it prints a message on standard output and returns 0. */
XEL_API Integer g05drc(double lambda, Integer* flag);

/* ---- Discrete distributions by table ----

   A reference vector is set up once for a distribution and then gives any number of variates, in any thread. It is
   allocated for the caller, who frees it through x04bdc. */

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
   i, j at c[i tdc + j], of which the upper triangle is read; free r through x04bdc, also after a failure. c must be
   positive semi-definite and not zero. Its diagonal is raised a little to withstand rounding errors: by about n eps of
   its largest element, with eps from 0 (as little as will do) to 0.1/n. g05ezc draws one vector z of n elements. */
XEL_API void g05eac(const double a[], Integer n, const double c[], Integer tdc, double eps, double** r, XelError* fail);
XEL_API void g05ezc(double z[], const double r[]);

/* ---- Permutations and samples ---- */

/* Permutes index[0 .. n-1] at random. */
XEL_API void g05ehc(Integer index[], Integer n, XelError* fail);

/* Copies m of the n elements of ia to iz, chosen at random and in their order. */
XEL_API void g05ejc(const Integer ia[], Integer n, Integer iz[], Integer m, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
