/* Survival: how long things last, from times of which some only say that nothing had failed yet.

   ic[i] is 0 where the time t[i] ended with a failure and 1 where the observation ended without one (a censored time):
   the reverse of the code that most data files have, 1 for an event. What is censored at the time of a failure was
   still at risk then. Times come in any order; those within some 1e-9 of their spread are equal, unless all are
   whole numbers. Times computed from dates may differ by more, as by the hour of summer time: round them to days. */
#ifndef XEL_G12_H
#define XEL_G12_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The Kaplan-Meier estimate of the probability to survive each time, from n >= 2 observations. Observation i counts
   ifreq[i] times, once for NULL. nd receives the number of different times with failures, tf those times, ascending,
   surv the probability of surviving each, and se its standard error by Greenwood's formula, 0 where nobody survives.
   Arrays of n elements are always enough.
     XE_INVALID_CENSOR_CODE, XE_INVALID_FREQ (a negative one), XE_REAL_ARRAY_CONS (a time is no number),
     XE_ALLOC_FAIL */
XEL_API void g12aac(Integer n, const double t[], const Integer ic[], const Integer ifreq[], Integer* nd, double tf[],
                    double surv[], double se[], XelError* fail);

/* Proportional hazards (Cox): the risk of failing at a time is exp(offset + x b) times a baseline that is common to a
   stratum, for the ip covariates x with sz[j] > 0 of the m in each row of z; the others have sz[j] = 0. offset may be
   NULL. For ns > 0, isi[i] is the stratum of observation i, from 1 to ns, or 0 to leave it out; for ns = 0 there is one
   stratum, and isi isn't read. More than ip observations have to remain. Without covariates, ip = 0 and all sz[j] = 0,
   dev is the one with which a test of the likelihood ratio compares that of a model.

   On entry b is where to start; zeros do well. Results:
     dev   -2 log of the partial likelihood at b; tied failures enter by Breslow's approximation
     b, se, cov   estimates, standard errors, and covariances: element (i, j), i <= j, at [j (j + 1) / 2 + i]
     sc    derivatives of dev / 2, close to 0
     res   for each observation the failures to be expected for it up to its time, 0 for those left out
     nd, tp   the number of different times with failures, at most ndmax, and those times, ascending
     sur   sur[k * tdsur + s]: the probability to survive tp[k] in stratum s + 1 with average covariates and offset 0
   The iteration ends when dev changes by less than tol (1 + dev), tol >= 10 times the machine precision, or before step
   max_iter; 1e-8 and 50 do well. So it also ends where an estimate is infinite, as when nobody of a group fails: b is
   large then, and its se much larger. Every iprint steps it reports to the file outfile, or to standard output for NULL
   and "".
     XE_G12BA_CONV       max_iter was too small; the results are those of the last step
     XE_G12BA_DEV        no step made dev smaller any more; the results are those of the best point
     XE_G12BA_MAT_SING   covariates depend on each other, or are constant among those at risk, as a column of ones or a
                         group that is censored before the first failure: se is 0, and only dev, b, sc, nd and tp are
                         set
     XE_G12BA_OVERFLOW   a risk is out of range, or the data hold what is no number
     XE_G12BA_NDMAX, XE_G12BA_SZ_IP, XE_G12BA_SZ_ISI, XE_ARRAY_CONS (no failures), XE_INT_ARRAY_CONS,
     XE_REAL_ARRAY_CONS (a time is no number), XE_NOT_APPEND_FILE, XE_NOT_CLOSE_FILE, XE_ALLOC_FAIL */
XEL_API void g12bac(Integer n, Integer m, Integer ns, const double z[], Integer tdz, const Integer sz[], Integer ip,
                    const double t[], const Integer ic[], const double offset[], const Integer isi[], double* dev,
                    double b[], double se[], double sc[], double cov[], double res[], Integer* nd, double tp[],
                    double sur[], Integer tdsur, Integer ndmax, double tol, Integer max_iter, Integer iprint,
                    const char* outfile, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
