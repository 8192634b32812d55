/* Workers of the analysis of designed experiments. */
#ifndef XEL_INTERNAL_G04_H
#define XEL_INTERNAL_G04_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- The cells of a cross-classification by m factors. Each function has two names ---- */

/* From a cell's index to its levels (tosub TRUE) and back. Both count from 1, and the first factor varies fastest in
   the index. cumlev[i] is the product of the numbers of levels of factors 0 to i. sub has the levels in the order of
   the factors, or reversed for factororder FALSE; on the way back it is in that order afterwards. ierr: 0; 1, the index
   is too large; 2, a level is. Numbers below 1 are not found out. */
XEL_API void g04cau(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index,
                    Integer sub[], Integer* ierr);
XEL_API void g04cau_f(Boolean tosub, Boolean factororder, const Integer cumlev[], Integer m, Integer* index,
                      Integer sub[], Integer* ierr);

/* Reverses m elements. */
XEL_API void g04cat(Integer a[], Integer m);
XEL_API void g04cat_f(Integer a[], Integer m);

#ifdef __cplusplus
}
#endif

#endif
