/* Quadrature: integrals of the caller's functions of one variable. */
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

/* ---- Adaptive integration ----

   The range is bisected where the error is estimated to be largest, until the estimates add up to at most
   max(|epsabs|, |epsrel| |integral|) or max_num_subint subintervals are in use. result receives the integral and abserr
   the estimate of its error, after a failure the best that was reached; qp the subintervals. Where f is infinite or not
   a number at single points, they are avoided; elsewhere that ends in a failure, never in a success.

   What all of them report beside refused arguments:
     XE_QUAD_MAX_SUBDIV        max_num_subint subintervals are not enough
     XE_QUAD_ROUNDOFF_TOL      rounding errors keep the accuracy out of reach
     XE_QUAD_BAD_SUBDIV        f misbehaves at a point, which the message names
     XE_QUAD_ROUNDOFF_EXTRAPL  the extrapolation doesn't improve the result any more
     XE_QUAD_NO_CONV           the integral probably diverges, or converges very slowly */

/* The subintervals of the last integration, in ascending order of their starts. Each call that passes its checks
   allocates four arrays of max_num_subint entries, the unused ones 0, and forgets what the record held before: free
   each array with x04bdc. Should f leave by an exception, they are freed and NULL. */
typedef struct Xel_Quad_Progress {
    Integer num_subint; /* subintervals in use */
    Integer fun_count;  /* evaluations of f */
    double* sub_int_beg_pts;
    double* sub_int_end_pts;
    double* sub_int_result; /* the integral over each subinterval */
    double* sub_int_error;  /* and the estimate of its error */
} Xel_Quad_Progress;

/* The integral of f from a to b, for functions with singularities at the ends or elsewhere. */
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
   XE_QUAD_BAD_SUBDIV_INTS takes the place of XE_QUAD_BAD_SUBDIV. Refuses a bound that is not finite. */
XEL_API void d01amc(Xel_Integrand f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01smc(Xel_IntegrandWithComm f, Xel_BoundInfinity boundinf, double bound, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm,
                    XelError* fail);

/* The integral of f(x) cos(omega x) (Xel_Cosine) or f(x) sin(omega x) (Xel_Sine) from a to b. */
XEL_API void d01anc(Xel_Integrand f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    XelError* fail);
XEL_API void d01snc(Xel_IntegrandWithComm f, double a, double b, double omega, Xel_TrigWeight wt_func, double epsabs,
                    double epsrel, Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp,
                    Xel_Comm* comm, XelError* fail);

/* The integral from a to b > a of f(x) (x - a)^alfa (b - x)^beta (Xel_Alg), of that times ln(x - a) (Xel_Alg_loga),
   times ln(b - x) (Xel_Alg_logb) or times both (Xel_Alg_loga_logb). Refuses alfa <= -1, beta <= -1 and
   max_num_subint < 2. */
XEL_API void d01apc(Xel_Integrand f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func,
                    double epsabs, double epsrel, Integer max_num_subint, double* result, double* abserr,
                    Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01spc(Xel_IntegrandWithComm f, double a, double b, double alfa, double beta, Xel_QuadWeight wt_func,
                    double epsabs, double epsrel, Integer max_num_subint, double* result, double* abserr,
                    Xel_Quad_Progress* qp, Xel_Comm* comm, XelError* fail);

/* The Cauchy principal value of the integral of f(x) / (x - c) from a to b. Refuses c = a and c = b. */
XEL_API void d01aqc(Xel_Integrand f, double a, double b, double c, double epsabs, double epsrel, Integer max_num_subint,
                    double* result, double* abserr, Xel_Quad_Progress* qp, XelError* fail);
XEL_API void d01sqc(Xel_IntegrandWithComm f, double a, double b, double c, double epsabs, double epsrel,
                    Integer max_num_subint, double* result, double* abserr, Xel_Quad_Progress* qp, Xel_Comm* comm,
                    XelError* fail);

/* ---- Fourier integrals ---- */

/* The intervals of the last Fourier integral: interval k, from 1, has the entries k - 1. Each call that passes its
   checks allocates three arrays of maxintervals entries, the unused ones 0, and forgets what the record held before:
   free each array with x04bdc. */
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
   subintervals each, and their sum is extrapolated.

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

#ifdef __cplusplus
}
#endif

#endif
