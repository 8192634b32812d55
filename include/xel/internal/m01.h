/* Sorting and ranking for workers with a failure indicator. They work on the elements m1 to m2 of a vector, which is
   counted from 1. IFAIL 1: not 1 <= m1 <= m2. */
#ifndef XEL_INTERNAL_M01_H
#define XEL_INTERNAL_M01_H

#include "xel/m01.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Sort, ascending if order begins with A or a, descending for D or d; IFAIL 2 for others. */
XEL_API void m01caf_f(double rv[], Integer m1, Integer m2, const char* order, Integer* ifail);
XEL_API void m01cbf_f(Integer iv[], Integer m1, Integer m2, const char* order, Integer* ifail);

/* Stores in irank the place, from m1 to m2, that each element would take in the sorted vector; order and IFAIL as
   above. Equal elements are ranked in the order in which they stand. */
XEL_API void m01daf_f(const double rv[], Integer m1, Integer m2, const char* order, Integer irank[], Integer* ifail);

/* Moves each element to its rank, and inverts a permutation. IFAIL 2 or 3: the Integer vector is no permutation of m1
   to m2, since an entry lies outside or is repeated; nothing is changed. */
XEL_API void m01eaf_f(double rv[], Integer m1, Integer m2, Integer irank[], Integer* ifail);
XEL_API void m01zaf_f(Integer iperm[], Integer m1, Integer m2, Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
