/* The workers of the Bessel functions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_S17_H
#define XEL_INTERNAL_S17_H

#include "xel/s17.h"

#ifdef __cplusplus
extern "C" {
#endif

/* s17alc with a failure indicator: 1 for an argument out of range. */
XEL_API void s17alf_f(double a, Integer n, Integer mode, double rel, double x[], Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
