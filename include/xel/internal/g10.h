/* Workers of smoothing. The lengths of option letters come last and are not read. */
#ifndef XEL_INTERNAL_G10_H
#define XEL_INTERNAL_G10_H

#include "xel/g10.h"

#ifdef __cplusplus
extern "C" {
#endif

/* g10abc, with ldc >= n - 1 elements from one column of c to the next. mode: P, Q or F; weight: W or U. ifail: 1, a
   size, rho or letter; 2, a weight; 3, x isn't ascending. */
XEL_API void g10abf_f(const char* mode, const char* weight, Integer n, const double x[], const double y[],
                      const double wt[], double rho, double yhat[], double c[], Integer ldc, double* rss, double* df,
                      double res[], double h[], double wk[], Integer* ifail, Integer mode_len, Integer weight_len);

/* g10acc, likewise. method: C, G or D; for the first two maxcal receives how many fits the search took. wk isn't used.
   ifail: 1 to 3 as above; 4 to 7, the outcomes XE_G10AC_DF_RHO, XE_G10AC_DF_TOL, XE_G10AC_ACC and XE_G10AC_CG_RHO; 8,
   no memory. */
XEL_API void g10acf_f(const char* method, const char* weight, Integer n, const double x[], const double y[],
                      const double wt[], double yhat[], double c[], Integer ldc, double* rss, double* df, double res[],
                      double h[], double* crit, double* rho, double u, double tol, Integer* maxcal, double wk[],
                      Integer* ifail, Integer method_len, Integer weight_len);

/* g10zac; iwrk has n elements. ifail: 1, n or the letter; 2, a negative weight, or none positive. */
XEL_API void g10zaf_f(const char* weight, Integer n, const double x[], const double y[], const double wt[], Integer* nu,
                      double xu[], double yu[], double wu[], double* rss, Integer iwrk[], Integer* ifail,
                      Integer weight_len);

/* g10bac; work has ns elements. With usefft it takes the sample as the thread's last call without has left it in work,
   for another window. ifail: 1, an argument; 2, there was no such call, or for other sizes; 3, a prime factor of ns
   exceeds 19; 4, as XE_G10BA_INTERVAL; 5, x is not finite. */
XEL_API void g10baf_f(Integer n, const double x[], double window, double slo, double shi, Integer ns, double smooth[],
                      double t[], Boolean usefft, double work[], Integer* ifail);

/* ---- Running medians ----

   The steps of g10cac, on n > 6 values in place; a smoother is one round of them. work and iwork aren't used. changed
   becomes TRUE where a step changes a value, and stays as it is otherwise. */

/* 3RSSH and 4253H; a NaN everywhere means that there was no memory for the first one. */
XEL_API void g10cay(double y[], Integer n);
XEL_API void g10caz(double y[], Integer n);

/* 3R, medians of 3 until nothing changes, and the ends (g10car); S, which splits plateaus of two. */
XEL_API void g10cas(double y[], Integer n);
XEL_API void g10caq(double y[], Integer n, Boolean* changed);

/* 4, which puts the last value into last; 2, which needs it there; 5; 3, once; H, weighted means of three. */
XEL_API void g10cav(double y[], Integer n, double* last, double work[]);
XEL_API void g10cax(double y[], Integer n, double last);
XEL_API void g10cau(double y[], Integer n, double work[]);
XEL_API void g10caw(double y[], Integer n, Boolean* changed);
XEL_API void g10cat(double y[], Integer n);

/* The ends, each by what the next two values lead to expect. */
XEL_API void g10car(double y[], Integer n);

/* The values from number span/2 + 1 on := the medians of as many as 2 <= span <= 5, from span/2 places before each. */
XEL_API void g10cao(double y[], Integer n, Integer span, double work[], Integer iwork[]);

/* out := the median; changed: it isn't b. */
XEL_API void g10cap(double a, double b, double c, double* out, Boolean* changed);

#ifdef __cplusplus
}
#endif

#endif
