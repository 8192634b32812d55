/* Complex arithmetic. Nothing is checked or reported: a zero divisor or an overflow gives infinite or NaN parts. */
#ifndef XEL_A02_H
#define XEL_A02_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

XEL_API Complex a02bac(double x, double y);   /* x + iy */
XEL_API double a02bbc(Complex z);             /* real part */
XEL_API double a02bcc(Complex z);             /* imaginary part */
XEL_API Complex a02cac(Complex a, Complex b); /* a + b */
XEL_API Complex a02cbc(Complex a, Complex b); /* a - b */
XEL_API Complex a02ccc(Complex a, Complex b); /* a b */
XEL_API Complex a02cdc(Complex a, Complex b); /* a / b, scaled against overflow */
XEL_API Complex a02cec(Complex z);            /* -z */
XEL_API Complex a02cfc(Complex z);            /* conjugate */
XEL_API Boolean a02cgc(Complex a, Complex b); /* a == b */
XEL_API Boolean a02chc(Complex a, Complex b); /* a != b */
XEL_API double a02dac(Complex z);             /* argument, from -pi to pi */
XEL_API double a02dbc(Complex z);             /* modulus, scaled against overflow */
XEL_API Complex a02dcc(Complex z);            /* square root, with a real part >= 0 */
XEL_API Complex a02ddc(Complex z, Integer n); /* z to an integer power; 1 for n = 0 */
XEL_API Complex a02dec(Complex z, double r);  /* z to a real power; NaN for 0 to the power 0 */
XEL_API Complex a02dfc(Complex z, Complex w); /* z to a complex power; NaN for z = 0 */
XEL_API Complex a02dgc(Complex z);            /* principal logarithm */
XEL_API Complex a02dhc(Complex z);            /* exponential */
XEL_API Complex a02djc(Complex z);            /* sine */
XEL_API Complex a02dkc(Complex z);            /* cosine */
XEL_API Complex a02dlc(Complex z);            /* tangent */
XEL_API Complex a02eic(Complex z, double r);  /* r z */
XEL_API Complex a02ejc(Complex z, double r);  /* r z */

#ifdef __cplusplus
}
#endif

#endif
