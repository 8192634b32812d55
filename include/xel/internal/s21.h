/* The workers of the elliptic functions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_S21_H
#define XEL_INTERNAL_S21_H

#include "xel/s21.h"

#ifdef __cplusplus
extern "C" {
#endif

/* sn, cn and dn of a real u for any real parameter m, with a failure indicator: 1 for |u| beyond 6.7e153; 2 for such an
   |m| while |u| is below the reciprocal. They are 0 then. */
XEL_API void s21caf_f(double u, double m, double* sn, double* cn, double* dn, Integer* ifail);

/* s21cbc, s21ccc and s21dac with a failure indicator: 1 for an argument out of range, 2 for an infinite value
   (s21ccf_f) or a pole (s21daf_f). */
XEL_API void s21cbf_f(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, Integer* ifail);
XEL_API double s21ccf_f(Integer k, double x, double q, Integer* ifail);
XEL_API Complex s21daf_f(Complex z, double akp, double a, double b, Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
