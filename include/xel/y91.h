/* Linear and quadratic programs with known solutions, to try solvers on. */
#ifndef XEL_Y91_H
#define XEL_Y91_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Generates n variables and nclin constraints, bl <= (x, A x) <= bu, and an objective: for ptype 2 cvec' x, for 3
   cvec' x + x' H x / 2; for 1 a feasible point is all that is wanted. At the solution x the last nfix variables are
   on a bound, and so are the first nactive constraints; nfix + nactive may be n at most. clamda returns the
   multipliers and ax the values of the constraints; bounds and multipliers have the variables first. a has rows of
   length lda, and h, which only ptype 3 fills, of ldh; they aren't checked.

     nneg               the negative eigenvalues of H, at most nfix + nactive; the solution is a local minimum then
     nzero              only reported
     hycond ... hxcond  condition of H for the active constraints, for the free directions, for the fixed variables
     a1cond ... a4cond  of the constraints: active ones for free and for fixed variables, inactive ones for both
     bndlow, bndupp     the least and the largest distance between two bounds; grows with values beyond 1
     xspread            the distance between the variables' values at the solution
     seeds              three from 1 to 30000, and three that the generator uses. The same seeds give the same program
     w                  lenw numbers of working space, 5n + 4 (nclin - nactive) + nactive + nfix at least

   What is out of range, also any ptype but these, a NaN or an infinity, is replaced by a default, which is returned.
   inform: 0, or 1 when there is no such program or too little working space. With msglvl > 0 the program is printed
   to file; NULL stands for standard output. */
XEL_API void y91nfz(const char* file, Integer* ptype, Integer* inform, Integer* msglvl, Integer lda, Integer ldh,
                    Integer n, Integer nclin, Integer nfix, Integer nactive, Integer nneg, Integer nzero,
                    Integer seeds[], double* hycond, double* hzcond, double* hxcond, double* a1cond, double* a2cond,
                    double* a3cond, double* a4cond, double* bndlow, double* bndupp, double* xspread, double a[],
                    double ax[], double bl[], double bu[], double cvec[], double clamda[], double h[], double x[],
                    double w[], Integer lenw);

#ifdef __cplusplus
}
#endif

#endif
