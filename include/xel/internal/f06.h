/* The kernels in the forms that the library's own workers call: column-major arrays, option letters, and the reporters.

   Option letters are given by address; only the first character counts, in either case: "N", "T", "C" for transposition,
   "U", "L" for the triangle, "U", "N" for a unit diagonal, "L", "R" for the side. The kernels that end in _f take the
   length of each option text after their last argument; it is not read. */
#ifndef XEL_INTERNAL_F06_H
#define XEL_INTERNAL_F06_H

#include "xel/f06.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Reports on standard error that argument k of a kernel had an illegal value, and returns. */
XEL_API void f06aaz(const char* name, Integer k);

/* The same for the workers with a failure indicator. srname: 13 characters, "F06PAF/DGEMV ". The process ends for the
   kernels, whose names begin with F06; for the factorisations it goes on. */
XEL_API Integer f06aaz_f(const char* srname, Integer k, Integer srname_len);

/* ---- Vectors, rotations and reflections ---- */

/* ---- Matrix and vector ---- */

/* ---- Matrix and matrix ---- */

/* ---- Copies, permutations, norms, rotation sequences and QR updates ---- */

#ifdef __cplusplus
}
#endif

#endif
