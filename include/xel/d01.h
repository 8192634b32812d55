/* Quadrature: integrals of the caller's functions of one or more variables, and of tables. */
#ifndef XEL_D01_H
#define XEL_D01_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The function to be integrated. Each integrator comes twice: the second one takes a function that also receives the
   caller's record, untouched (it may be NULL). */
typedef double (*Xel_Integrand)(double x);
typedef double (*Xel_IntegrandWithComm)(double x, Xel_Comm* comm);

/* ---- Adaptive integration by Gauss-Kronrod rules ----

   The range is bisected where the error is estimated to be largest, until the estimates add up to at most
   max(|epsabs|, |epsrel| |integral|) or max_num_subint subintervals are in use. result receives the integral and abserr
   the estimate of its error, after a failure the best that was reached; qp the subintervals. Where f is infinite or not
   a number at single points, they are avoided; elsewhere that ends in a failure, never in a success.

   With epsabs = 0 f may have any unit. But an integral that may be 0, as by symmetry, needs an epsabs above 0, such as
   1e-12 times the integral of |f|: nothing is small beside 0 (XE_QUAD_ROUNDOFF_TOL).

   a and b are finite, else they are refused (XE_BAD_PARAM): infinite ranges are for d01amc. With a > b the integral
   changes its sign. What f does between all the points at which it is evaluated stays unseen: give a narrow peak, a
   jump or a singularity inside the range to d01alc, or integrate the parts on both sides of it. Beside the ends of the
   range d01ajc, d01akc and d01anc see decays and layers down to 1e-14 of its length, if x has the digits for them:
   where f is next to nothing at first, or they would fail, they look for them there, and integrate anew if they find
   any. So d01ajc and d01akc see a peak in the middle, too: a density about 0 from -1e5 to 1e5, but not always one about
   100. That takes up to 64 more evaluations. d01alc does so in each piece between its points: a narrow peak needs a
   point at its top and, on a background however small, one on each side of it, some ten widths away.

   What all of them report beside refused arguments:
     XE_QUAD_MAX_SUBDIV        max_num_subint subintervals are not enough
     XE_QUAD_ROUNDOFF_TOL      rounding errors keep the accuracy out of reach
     XE_QUAD_BAD_SUBDIV        f misbehaves at a point, which the message names
     XE_QUAD_ROUNDOFF_EXTRAPL  the extrapolation (Wynn's epsilon algorithm) doesn't improve the result any more
     XE_QUAD_NO_CONV           the integral probably diverges, or converges very slowly */

/* The subintervals of the last integration, in ascending order of their starts. A caller who doesn't need them
   passes NULL. Each call that passes its checks allocates four arrays of max_num_subint entries, the unused ones 0, and
   forgets what the record held before: free each array with x04bdc. Should f leave by an exception, they are freed and
   NULL. */
typedef struct Xel_Quad_Progress {
    Integer num_subint; /* subintervals in use */
    Integer fun_count;  /* evaluations of f */
    double* sub_int_beg_pts;
    double* sub_int_end_pts;
    double* sub_int_result; /* the integral over each subinterval */
    double* sub_int_error;  /* and the estimate of its error */
} Xel_Quad_Progress;

/* The integral of f from a to b, for functions with singularities at the ends or elsewhere. With jumps d01akc is safer:
   here a wrong result may pass for a success, such as 243.33 instead of 243 for x >= 122 from 0 to 365. So it may with
   a kink, as of max(T - 10, 0): give it to d01alc. */
XEL_API void d01ajc(Xel_Integrand f, double a, double b, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01sjc(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail);

/* The integral of f from a to b, for functions that oscillate but have no singularities. */
XEL_API void d01akc(Xel_Integrand f, double a, double b, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01skc(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail);

/* The integral of f from a to b, where f is singular or discontinuous at nbrkpts known points, given in any order.
   Refuses points outside the range (XE_QUAD_BRKPTS_INVAL) and max_num_subint <= nbrkpts. The subintervals run upwards,
   and hold the integrals of that direction, also when a > b. */
XEL_API void d01alc(Xel_Integrand f, double a, double b, Integer nbrkpts, const double brkpts[], double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    XelError* fail);
XEL_API void d01slc(Xel_IntegrandWithComm f, double a, double b, Integer nbrkpts, const double brkpts[], double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    Xel_Comm* comm, XelError* fail);

/* The integral of f over an infinite range: from bound upwards (Xel_UpperSemiInfinite), up to bound
   (Xel_LowerSemiInfinite) or over all numbers (Xel_Infinite; bound is not used). The subintervals are those of t, from
   0 to 1, where x = bound + (1 - t) / t, bound - (1 - t) / t, or both of +-(1 - t) / t. Over all numbers,
   XE_QUAD_BAD_SUBDIV_INTS takes the place of XE_QUAD_BAD_SUBDIV. Refuses a bound that is not finite.

   x may have any unit. Where f is next to nothing at first, or the integral seems to diverge, what f does is looked for
   at the distances 1e-30, 1e-29, ... 1e30 from bound, or from 0, in up to 142 more evaluations, and f is integrated
   anew if there is more. But a narrow peak between them may stay unseen, such as a density whose mean is more than 8
   times its deviation, or one about a date in seconds: measure x from there. Integrate the parts on both sides of a
   jump. x goes beyond 1e30: where exp(x) overflows, return the limit of f, as 0 for exp(x) / (1 + exp(x))^2. */
XEL_API void d01amc(Xel_Integrand f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01smc(Xel_IntegrandWithComm f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm,
                    XelError* fail);

/* The integral of f(x) cos(omega x) (Xel_Cosine) or f(x) sin(omega x) (Xel_Sine) from a to b. With Xel_Sine and a
   negative omega, sub_int_result has the opposite sign. */
XEL_API void d01anc(Xel_Integrand f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    XelError* fail);
XEL_API void d01snc(Xel_IntegrandWithComm f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    Xel_Comm* comm, XelError* fail);

/* The integral from a to b > a of f(x) (x - a)^alfa (b - x)^beta (Xel_Alg), of that times ln(x - a) (Xel_Alg_loga),
   times ln(b - x) (Xel_Alg_logb) or times both (Xel_Alg_loga_logb). Refuses alfa <= -1, beta <= -1 and
   max_num_subint < 2. Where f has no value at a or b, return its limit there. */
XEL_API void d01apc(Xel_Integrand f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func,
                    double epsabs, double epsrel, Integer max_num_subint, double* result, double* abserr,
                    Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01spc(Xel_IntegrandWithComm f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func,
                    double epsabs, double epsrel, Integer max_num_subint, double* result, double* abserr,
                    Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail);

/* The Cauchy principal value of the integral of f(x) / (x - c) from a to b. Refuses c = a and c = b. For a > b,
   sub_int_result has the opposite sign. */
XEL_API void d01aqc(Xel_Integrand f, double a, double b, double c, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01sqc(Xel_IntegrandWithComm f, double a, double b, double c, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm,
                    XelError* fail);

/* ---- Fourier integrals ---- */

/* The intervals of the last Fourier integral: interval k, from 1, has the entries k - 1. NULL will do here, too. Each
   call that passes its checks allocates three arrays of maxintervals entries, the unused ones 0, and forgets what the
   record held before: free each array with x04bdc. */
typedef struct Xel_Quad_Fourier_Progress {
    Integer intervals;            /* intervals integrated */
    Integer fun_count;            /* evaluations of f */
    Integer subints_per_interval; /* the most subintervals that one of them took */
    double* interval_error;
    double* interval_result;
    Integer* interval_flag; /* 0, or what went wrong: 1 too few subintervals, 2 rounding errors, 3 a bad point, 4 and 5
                               no convergence */
} Xel_Quad_Fourier_Progress;

/* The integral of f(x) cos(omega x) (Xel_Cosine) or f(x) sin(omega x) (Xel_Sine) from a to infinity, to the accuracy
   |epsabs|. At most maxintervals >= 3 intervals of equal length are integrated, with at most maxsubint_per_int
   subintervals each, and their sum is extrapolated. Choose the unit of x so that f changes over about 1. Where f is
   next to nothing at first, it is followed to a + 256 and over 40 intervals, if there are as many.

   Each interval that fails is reported at once (XE_QUAD_..._SPEC_INT), which ends the process when fail is NULL; with a
   record the integration goes on, and the last word is XE_QUAD_BAD_SUBDIV_INT (some intervals failed), XE_QUAD_MAX_INT
   (maxintervals are not enough) or XE_QUAD_EXTRAPL_INT (the sum doesn't converge). With omega = 0 the reports are those
   of d01amc, but XE_QUAD_ROUNDOFF_ABS_TOL for XE_QUAD_ROUNDOFF_TOL. */
XEL_API void d01asc(Xel_Integrand f, double a, double omega, Xel_TrigWeight wt_func, Integer maxintervals,
                    Integer maxsubint_per_int, double epsabs, double* result, double* abserr,
                    Xel_Quad_Fourier_Progress* qp, XelError* fail);
XEL_API void d01ssc(Xel_IntegrandWithComm f, double a, double omega, Xel_TrigWeight wt_func, Integer maxintervals,
                    Integer maxsubint_per_int, double epsabs, double* result, double* abserr,
                    Xel_Quad_Fourier_Progress* qp, Xel_Comm* comm, XelError* fail);

/* ---- Gauss rules ----

   They are there for 1 to 6, 8, 10, 12, 14, 16, 20, 24, 32, 48 and 64 points. For another npts the next smaller rule is
   used, and reported as XE_QUAD_GAUSS_NPTS_RULE. With n points they are exact for polynomials P of degree 2n - 1 in

     Xel_Legendre  P(x)                           from a to b
     Xel_Rational  P(1 / (x + b)) / (x + b)^2     from a to infinity if a + b > 0, up to a if a + b < 0
     Xel_Laguerre  P(x) exp(-b x)                 from a to infinity if b > 0, up to a if b < 0
     Xel_Hermite   P(x) exp(-b (x - a)^2)         over all numbers, b > 0

   and refuse other a and b (XE_QUAD_GAUSS_CONS). */

/* The integral of f by such a rule. XE_QUAD_BAD_SUBDIV: f is infinite or not a number at one of the points. */
XEL_API double d01bac(Xel_GaussRule quadrule, Xel_Integrand f, double a, double b, Integer npts, XelError* fail);
XEL_API double d01tac(Xel_GaussRule quadrule, Xel_IntegrandWithComm f, double a, double b, Integer npts, Xel_Comm* comm,
                      XelError* fail);

/* The npts weights and abscissae of a rule. Where npts is more than the rule has, the rest of the weights is 0. With
   itype 1 the sum of weights[i] f(abscissae[i]) is the integral of f; otherwise Xel_Laguerre and Xel_Hermite give the
   weights for the factor P alone, of which XE_QUAD_GAUSS_LAG_HER_WTS tells that some underflowed to 0. */
XEL_API void d01bbc(Xel_GaussRule quadrule, double a, double b, Integer itype, Integer npts, double weights[],
                    double abscissae[], XelError* fail);

/* ---- Tables ---- */

/* The integral ans, from x[0] to x[n - 1], of the function with the values y at x, n >= 4, and the estimate er of its
   error, which may be negative and is always 0 for n = 4. Refuses x that aren't strictly increasing or strictly
   decreasing. Merge those that only rounding errors tell apart, as 0.3 and 3 * 0.1 (g10zac), or ans may be anything.
   So it may where gaps are uneven, as after 0, 1, 2, 4, 8 and 24 hours: take e01bec and e01bhc there.
   XE_QUAD_BAD_SUBDIV: the integral is infinite or not a number, because of the value that the message names or of their
   size. */
XEL_API void d01gac(Integer n, const double x[], const double y[], double* ans, double* er, XelError* fail);

/* ---- Several variables ----

   The integral over the box in which coordinate j runs from a[j] to b[j]. The function is told the number of
   coordinates and the point. */
typedef double (*Xel_PointIntegrand)(Integer ndim, const double x[]);
typedef double (*Xel_PointIntegrandWithComm)(Integer ndim, const double x[], Xel_Comm* comm);

/* Adaptive cubature (Genz and Malik) for 2 to 15 dimensions: the box with the largest error is halved, normally at
   least once, until the estimate acc of the relative error of finval is at most eps > 0, or more than maxpts
   evaluations would be needed (XE_QUAD_MAX_INTEGRAND_EVAL: finval and acc tell what was reached). The estimate can be
   too small by a factor of a few where the function grows steeply towards a corner, and by more where it has edges, as
   a payoff that is 0 beyond one: an edge that runs between a side of the box and the points next to it isn't seen at
   all. There d01gbc is the better choice, or the integrals of the parts. An integral of 0, as by symmetry, has no
   relative accuracy: add a constant to the function, and subtract its integral from the result.

   minpts: the least number of evaluations, and on return their number; 0 after refused arguments. A narrow peak may be
   missed, reported as a success: in two dimensions some thousands of evaluations find most of them, in more a smaller
   box about the peak does. Of a narrow ridge across the axes, as of a density with a correlation of 0.95, the ends may
   be missed whatever minpts is: let the variables run along it. maxpts is at least 2^ndim + 2 ndim^2 + 2 ndim + 1;
   memory for that many evaluations is taken at once. Where the function is infinite or not a number at single points,
   they are avoided; elsewhere that ends in a failure. Near an infinite value the estimate can be far too small, unless
   that is at a corner: of several boxes, if need be. */
XEL_API void d01fcc(Integer ndim, Xel_PointIntegrand functn, const double a[], const double b[], Integer* minpts,
                    Integer maxpts, double eps, double* finval, double* acc, XelError* fail);
XEL_API void d01wcc(Integer ndim, Xel_PointIntegrandWithComm functn, const double a[], const double b[],
                    Integer* minpts, Integer maxpts, double eps, double* finval, double* acc, Xel_Comm* comm,
                    XelError* fail);

/* The work array of d01gbc, NULL before the first call. Free it with x04bdc. */
typedef double* Xel_MC_Work;

/* Monte Carlo integration, for any number of dimensions and when little accuracy is enough. It draws from this thread's
   random numbers. finest is the estimate, and acc, at most 1, twice its relative standard error. It ends when acc <
   eps, or when the budget of maxcls >= 4 (ndim + 1) evaluations is used up (XE_QUAD_MAX_INTEGRAND_EVAL), which may be
   exceeded by 4 ndim. A function that has the same value at all of some 500 points, or 1000 if it is 0, is taken for
   constant: where it may differ in a small region, ask for more by mincls. method: Xel_ManyIterations adapts to the
   function; Xel_OneIteration needs little memory and always spends the whole budget.

   cont: Xel_Cold begins anew and leaves a new array in work; free the one before. After that, with the same ndim and
   method, Xel_Warm begins with the division of the box that work holds, for a similar function, and Xel_Hot goes on
   with the same integral, given the last finest. mincls < maxcls: the least number of evaluations of a cold start, and
   on return the number in this call. */
XEL_API void d01gbc(Integer ndim, Xel_PointIntegrand functn, Xel_MCMethod method, Xel_StartKind cont, const double a[],
                    const double b[], Integer* mincls, Integer maxcls, double eps, double* finest, double* acc,
                    Xel_MC_Work* work, XelError* fail);
XEL_API void d01xbc(Integer ndim, Xel_PointIntegrandWithComm functn, Xel_MCMethod method, Xel_StartKind cont,
                    const double a[], const double b[], Integer* mincls, Integer maxcls, double eps, double* finest,
                    double* acc, Xel_MC_Work* work, Xel_Comm* comm, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
