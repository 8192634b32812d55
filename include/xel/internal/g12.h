/* Workers of survival analysis. */
#ifndef XEL_INTERNAL_G12_H
#define XEL_INTERNAL_G12_H

#include "xel/g12.h"

#ifdef __cplusplus
extern "C" {
#endif

/* g12aac. freq: F for the frequencies, S for none; iwk has n elements. ifail: 1, n; 2, freq; 3, ic; 4, a negative
   frequency; 5, a time is no number. */
XEL_API void g12aaf_f(Integer n, const double t[], const Integer ic[], const char* freq, const Integer ifreq[],
                      Integer* nd, double tf[], double surv[], double se[], Integer iwk[], Integer* ifail,
                      Integer freq_len);

/* g12bac, for z and sur by columns: n by m with ldz, and nd strata with ndmax elements from one to the next. offset: Y
   for those in omega, N for none. iwk[0] receives the number of steps; wk isn't used. ifail: 1, a size, tol or offset;
   2, the data; 3, the information is singular; 4, out of range; 5, not converged; 6, no smaller deviance was found; 7,
   no memory. */
XEL_API void g12baf_c(const char* offset, Integer n, Integer m, Integer ns, const double z[], Integer ldz,
                      const Integer isz[], Integer ip, const double t[], const Integer ic[], const double omega[],
                      const Integer isi[], double* dev, double b[], double se[], double sc[], double cov[],
                      double res[], Integer* nd, double tp[], double sur[], Integer ndmax, double tol, Integer maxit,
                      Integer iprint, const char* outfile, double wk[], Integer iwk[], Integer* ifail,
                      Integer offset_len);

#ifdef __cplusplus
}
#endif

#endif
