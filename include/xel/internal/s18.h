/* The workers of the modified Bessel functions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_S18_H
#define XEL_INTERNAL_S18_H

#include "xel/s18.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Of a complex argument ----

   Fill y with n functions of the orders fnu, fnu + 1, ..., for fnu >= 0 and n >= 1. scale "U" asks for the functions
   themselves, "S" for e^z K and e^-|Re z| I; its length comes last. nz: how many members underflowed and are 0, the
   highest orders of I and the lowest of K. */

/* K(z), z not 0. ifail 1: an argument out of range; 2: |z| below 3.9e-305; 3: overflow; 4: |z| or an order beyond
   32768, where the results have less than half their digits; 5: beyond 1.07e9; 6: not converged. */
XEL_API void s18dcf_f(double fnu, Complex z, Integer n, const char* scale, Complex cy[], Integer* nz, Integer* ifail,
                      Integer scale_len);

/* I(z). ifail 1: an argument out of range; 2: overflow; 3: less than half the digits; 4: |z| or an order beyond 1.07e9;
   5: not converged. */
XEL_API void s18def_f(double fnu, Complex z, Integer n, const char* scale, Complex cy[], Integer* nz, Integer* ifail,
                      Integer scale_len);

/* s17dly_f by its two names of old. */
XEL_API void s18dcy_f(Complex z, double fnu, Integer kode, Integer mr, Integer n, Complex y[], Integer* nz, double tol,
                      double elim, double alim);
XEL_API void s18dcz_f(Complex z, double fnu, Integer kode, Integer mr, Integer n, Complex y[], Integer* nz, double tol,
                      double elim, double alim);

/* ---- Of fractional order ----

   The functions of xel/s18.h with a failure indicator. 1: an argument out of range; 2: overflow; 3: |x| > 32768, less
   than half the digits; 4: |x| > 1.07e9; 5: not converged. */
XEL_API double s18ecf_f(double x, Integer nu, Integer* ifail);
XEL_API double s18edf_f(double x, Integer nu, Integer* ifail);
XEL_API double s18eef_f(double x, Integer nu, Integer* ifail);
XEL_API double s18eff_f(double x, Integer nu, Integer* ifail);
XEL_API void s18egf_f(double x, Integer ia, Integer ja, Integer nl, double b[], Integer* ifail);
XEL_API void s18ehf_f(double x, Integer ia, Integer ja, Integer nl, double b[], Integer* ifail);
XEL_API void s18ejf_f(double x, double a, Integer nl, Complex b[], Integer* ifail);
XEL_API void s18ekf_f(double x, double a, Integer nl, Complex b[], Integer* ifail);

#ifdef __cplusplus
}
#endif

#endif
