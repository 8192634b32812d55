/* The complex exponential, exported for the library's other languages. */
#ifndef XEL_INTERNAL_S01_H
#define XEL_INTERNAL_S01_H

#include "xel/s01.h"

#ifdef __cplusplus
extern "C" {
#endif

/* e^z with a failure indicator. 1, 2, 3: the real part, the imaginary part, both overflow and are +-2^1022; 4: for
   |Im z| > 9.48e7 the result has less than half its digits; 5: for |Im z| > 8.99e15 it has none and is 0. */
XEL_API Complex s01eaf_f(Complex z, Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
