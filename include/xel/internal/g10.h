/* Workers of smoothing. The lengths of option letters come last and are not read. */
#ifndef XEL_INTERNAL_G10_H
#define XEL_INTERNAL_G10_H

#include "xel/g10.h"

#ifdef __cplusplus
extern "C" {
#endif

/* g10abc, with ldc >= n - 1 elements from one column of c to the next. mode: P, Q or F; weight: W or U. ifail: 1, a size, rho
   or letter; 2, a weight; 3, x isn't ascending. */
XEL_API void g10abf_f(const char* mode, const char* weight, Integer n, const double x[], const double y[],
                      const double wt[], double rho, double yhat[], double c[], Integer ldc, double* rss, double* df,
                      double res[], double h[], double wk[], Integer* ifail, Integer mode_len, Integer weight_len);

/* g10acc, likewise. method: C, G or D. wk isn't used. ifail: 1 to 3 as above; 4 to 7, the outcomes XE_G10AC_DF_RHO,
   XE_G10AC_DF_TOL, XE_G10AC_ACC and XE_G10AC_CG_RHO; 8, no memory. */
XEL_API void g10acf_f(const char* method, const char* weight, Integer n, const double x[], const double y[],
                      const double wt[], double yhat[], double c[], Integer ldc, double* rss, double* df, double res[],
                      double h[], double* crit, double* rho, double u, double tol, const Integer* maxcal, double wk[],
                      Integer* ifail, Integer method_len, Integer weight_len);

/* g10zac; iwrk has n elements. ifail: 1, n or the letter; 2, a negative weight, or none positive. */
XEL_API void g10zaf_f(const char* weight, Integer n, const double x[], const double y[], const double wt[], Integer* nu,
                      double xu[], double yu[], double wu[], double* rss, Integer iwrk[], Integer* ifail,
                      Integer weight_len);

/* g10bac; work has ns elements. With usefft it takes the sample as the thread's last call without has left it in work, for
   another window. ifail: 1, an argument; 2, there was no such call, or for other sizes; 3, a prime factor of ns exceeds 19; 4, as
   XE_G10BA_INTERVAL; 5, x is not finite. */
XEL_API void g10baf_f(Integer n, const double x[], double window, double slo, double shi, Integer ns, double smooth[],
                      double t[], Boolean usefft, double work[], Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
