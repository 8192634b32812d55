/* Complex arithmetic on pairs of reals, for workers that hold complex values so. */
#ifndef XEL_INTERNAL_A02_H
#define XEL_INTERNAL_A02_H

#include "xel/a02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The modulus of x + iy. */
XEL_API double a02abf_f(double x, double y);

/* The quotient (ar + i ai) / (br + i bi), stored at cr and ci. */
XEL_API void a02acf(double ar, double ai, double br, double bi, double* cr, double* ci);

#ifdef __cplusplus
}
#endif

#endif
