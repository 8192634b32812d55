/* Sorting, ranking, rearranging and searching.

   Vectors of the caller's records are given by the address of the first, their number n (below 2^28), the size of each
   and the distance from one to the next (stride), both in bytes; a negative stride walks backwards. The whole may span
   2^31 - 1 bytes. Records are moved as bytes: those of C++ that hold a std::string, say, are ranked by m01dsc, and
   moved by the caller. */
#ifndef XEL_M01_H
#define XEL_M01_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Compares two records, given by address: negative when a belongs before b in ascending order, positive when it belongs
   after b, 0 when they are equal. A mere a < b, as for std::sort, leaves the records unsorted, as does a difference of
   doubles, which is cut to an integer. */
typedef Integer (*Xel_Compare)(const void* a, const void* b);

/* ---- Sorting: order is Xel_Ascending or Xel_Descending ---- */

/* Sorts n >= 1 numbers. A NaN counts as larger than every number. */
XEL_API void m01cac(double vec[], size_t n, Xel_SortOrder order, XelError* fail);

/* Sort records: m01csc faster, m01ctc so that equal ones keep their order. */
XEL_API void m01csc(void* vec, size_t n, size_t size, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
                    XelError* fail);
XEL_API void m01ctc(void* vec, size_t n, size_t size, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
                    XelError* fail);

/* Sorts a linked list by changing its links; equal records keep their order. list: the address of the pointer to its
   first record, which receives the new first one. offset: where in a record the address of the next one lies, in bytes;
   it is NULL in the last. A list that runs into itself is refused (XE_CH_LOOP) and left as it is. */
XEL_API void m01cuc(void** list, ptrdiff_t offset, Xel_Compare compare, Xel_SortOrder order, XelError* fail);

/* ---- Ranking and rearranging ---- */

/* Stores in ranks[i] the place, from 0, that record i would take in the sorted vector. Equal records are ranked in the
   order in which they stand. To sort several vectors by one of them: m01dsc, m01zac, then m01esc on each. */
XEL_API void m01dsc(const void* vec, size_t n, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
                    Integer ranks[], XelError* fail);

/* Turns ranks into indices and back: ranks[old ranks[i]] = i. Refuses what is no permutation of 0 ... n - 1
   (XE_BAD_RANK) and leaves it as it is. */
XEL_API void m01zac(Integer ranks[], size_t n, XelError* fail);

/* Rearranges records: record k becomes the old record indices[k]. Refuses what is no permutation of 0 ... n - 1
   (XE_BAD_RANK) and leaves the records as they are. indices is used during the call and unchanged after it. */
XEL_API void m01esc(void* vec, size_t n, size_t size, ptrdiff_t stride, Integer indices[], XelError* fail);

/* Whether iperm[m1 - 1] ... iperm[m2 - 1] are a permutation of m1 ... m2. status: 0 if so, 1 unless 1 <= m1 <= m2, 2 if
   an entry lies outside, 3 if one is repeated. iperm is used during the call and unchanged after it. */
XEL_API void m01zbc(Integer iperm[], Integer m1, Integer m2, Integer* status);

/* ---- Searching ---- */

/* Looks for key in a vector sorted in the given order, and tells whether it is there. match receives the first equal
   record (final = Xel_First) or the last one (Xel_Last). Without any, it receives the record after which or before
   which the key belongs: the first that comes after the key (Xel_First) or the last that comes before it (Xel_Last), or
   NULL. compare gets the key as its first argument. Only a successful search is reported to fail. The vector may span
   2^30 - 1 bytes. */
XEL_API Boolean m01fsc(const void* key, const void* vec, size_t n, ptrdiff_t stride, Xel_Compare compare,
                       Xel_SortOrder order, Xel_FirstLast final, void** match, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
