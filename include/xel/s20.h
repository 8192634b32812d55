/* Fresnel integrals. */
#ifndef XEL_S20_H
#define XEL_S20_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* For every x: the integral of sin(pi t^2 / 2), and of cos(pi t^2 / 2), over t from 0 to x. */
XEL_API double s20acc(double x);
XEL_API double s20adc(double x);

#ifdef __cplusplus
}
#endif

#endif
