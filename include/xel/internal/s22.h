/* The worker of the Legendre functions that is exported for the library's other languages. */
#ifndef XEL_INTERNAL_S22_H
#define XEL_INTERNAL_S22_H

#include "xel/s22.h"

#ifdef __cplusplus
extern "C" {
#endif

/* s22aac with a failure indicator: 1 for an argument out of range. */
XEL_API void s22aaf_f(Integer mode, double x, Integer m, Integer nl, double p[], Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
