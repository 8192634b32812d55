/* Workers of tables of classified observations, for column-major factors. The lengths of option letters come last and
   are not read. */
#ifndef XEL_INTERNAL_G11_H
#define XEL_INTERNAL_G11_H

#include "xel/g11.h"

#ifdef __cplusplus
extern "C" {
#endif

/* g11bac. stat: N, T, A, V, L or S; update: I or U; weight: U, W or V. iwk isn't used. When it refuses something, the
   table has not changed. ifail: 1, a size or letter; 2, a level, a weight, or maxt; 3, a variance has no divisor, and
   the results are complete; 4, the arrays to be updated are not those of an earlier call; 5, no memory. */
XEL_API void g11baf_f(const char* stat, const char* update, const char* weight, const Integer* n, const Integer* nfac,
                      const Integer isf[], const Integer lfac[], const Integer ifac[], const Integer* ldf,
                      const double y[], const double wt[], double table[], const Integer* maxt, Integer* ncells,
                      Integer* ndim, Integer idim[], Integer icount[], double auxt[], Integer iwk[], Integer* ifail,
                      Integer stat_len, Integer update_len, Integer weight_len);

/* g11bbc. type: D or C; weight: W or U. wk has 2 n elements, and iwk isn't used. ifail: 1 and 2 as above; 3, a cell is
   empty, and the results are complete. */
XEL_API void g11bbf_f(const char* type, const char* weight, const Integer* n, const Integer* nfac, const Integer isf[],
                      const Integer lfac[], const Integer ifac[], const Integer* ldf, const double* percnt,
                      const double y[], const double wt[], double table[], const Integer* maxt, Integer* ncells,
                      Integer* ndim, Integer idim[], Integer icount[], Integer iwk[], double wk[], Integer* ifail,
                      Integer type_len, Integer weight_len);

#ifdef __cplusplus
}
#endif

#endif
