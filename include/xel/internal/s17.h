/* The workers of the Bessel functions that are exported for the library's other languages. */
#ifndef XEL_INTERNAL_S17_H
#define XEL_INTERNAL_S17_H

#include "xel/s17.h"

#ifdef __cplusplus
extern "C" {
#endif

/* s17alc with a failure indicator: 1 for an argument out of range. */
XEL_API void s17alf_f(double a, Integer n, Integer mode, double rel, double x[], Integer* ifail);

/* ---- Of a complex argument ----

   Fill y with n functions of the orders fnu, fnu + 1, ..., for fnu >= 0 and n >= 1. scale "U" asks for the functions
   themselves, "S" for the factor named; the lengths of texts come last. nzero: how many members underflowed and are
   0. */

/* J(z); scaled e^-|Im z| J. ifail 1: an argument out of range; 2: overflow; 3: |z| or an order beyond 32768, where the
   results have less than half their digits; 4: beyond 1.07e9; 5: not converged. */
XEL_API void s17def_f(double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero, Integer* ifail,
                      Integer scale_len);

/* The Hankel function of kind m = 1 or 2, and Y; z not 0. Scaled e^-iz H1, e^iz H2, e^-|Im z| Y. hwork: room for n.
   ifail 1: an argument out of range; 2: |z| below 3.9e-305; 3: overflow; 4: less than half the digits; 5: |z| or an
   order beyond 1.07e9; 6: not converged. */
XEL_API void s17dlf_f(Integer m, double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero,
                      Integer* ifail, Integer scale_len);
XEL_API void s17dcf_f(double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero, Complex hwork[],
                      Integer* ifail, Integer scale_len);

/* Ai(z) for deriv "F", Ai'(z) for "D"; scaled by e^(2/3 z^(3/2)). nz: 1 where it underflowed. ifail 1: an illegal
   letter; 2: overflow; 3: |z| > 1024, with less than half the digits; 4: |z| > 1048576. */
XEL_API void s17dgf_f(const char* deriv, Complex z, const char* scale, Complex* ai, Integer* nz, Integer* ifail,
                      Integer deriv_len, Integer scale_len);

/* ---- Behind them: I and K in the right half plane, Re z >= 0 ----

   scaling 1 asks for the functions themselves, 2 for e^-Re z I and e^z K. nzero: how many members underflowed and are 0
   (the highest orders of I, the lowest of K), or -1: overflow, -2: not converged. tol: the accuracy where a series is
   cut. explim: beyond e^+-explim a value counts as over- or underflow. asymlim: from this |z| on the expansions in 1/z
   hold. ordlim: above this order the uniform expansions do. scalelim is not needed. */

/* I by the method that suits z and the orders. */
XEL_API void s17dez_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double asymlim,
                      double ordlim, double tol, double explim, double scalelim);

/* I by one method: the power series, for |z| <= 2 or |z|^2/4 <= fnu + n; backward recurrence, for moderate z not 0; the
   expansion in 1/z; the ratios of orders with K, which kpair receives for the orders fnu and fnu + 1.
   The series gives up where its terms leave the range of numbers, beyond |z| of 700 at the earliest: nzero is -1, the
   highest member 0, and the others are left alone. The recurrence does so from |z| of about 190 on, near the imaginary
   axis from 50: nzero is -2. */
XEL_API void s17dgr_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol,
                      double explim, double scalelim);
XEL_API void s17dgt_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol);
XEL_API void s17dgy_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double asymlim,
                      double tol, double explim, double scalelim);
XEL_API void s17des_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Complex kpair[],
                      double tol, double explim, double scalelim);

/* ratios[k] = I of order fnu + k + 1 over I of order fnu + k. */
XEL_API void s17der_f(Complex z, double fnu, Integer n, Complex ratios[], double tol);

/* I by the uniform expansions and the recurrence down from them. nleft is 0: no member is left to other methods. nextra
   is not needed. */
XEL_API void s17dex_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer* nleft,
                      double ordlim, double tol, double explim, double scalelim);
XEL_API void s17det_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer* nleft,
                      double ordlim, double tol, double explim, double scalelim);
XEL_API void s17dey_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, Integer nextra,
                      Integer* nleft, double ordlim, double tol, double explim, double scalelim);

/* K, z not 0. */
XEL_API void s17dgx_f(Complex z, double fnu, Integer scaling, Integer n, Complex y[], Integer* nzero, double tol,
                      double explim, double scalelim);

/* K at an argument zn or w in the left half plane, reached from -zn by mr = 1 or -1 half turns; scaled by its own
   exponential. */
XEL_API void s17dlz_f(Complex zn, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero,
                      double asymlim, double ordlim, double tol, double explim, double scalelim);
XEL_API void s17dgz_f(Complex w, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero,
                      double asymlim, double tol, double explim, double scalelim);

/* K of large order at zn (-zn where Re zn < 0) for mr = 0, and mr half turns from there for mr = 1 or -1. */
XEL_API void s17dly_f(Complex zn, double fnu, Integer scaling, Integer mr, Integer n, Complex y[], Integer* nzero,
                      double tol, double explim, double scalelim);

/* Whether I (kind 1) or K (2) is out of range, by the leading term for large order: nzero is -1 for an overflow, else
   the number of members that underflow. Only those of y are written. */
XEL_API void s17dev_f(Complex z, double fnu, Integer scaling, Integer kind, Integer n, Complex y[], Integer* nzero,
                      double tol, double explim, double scalelim);

/* ---- The uniform expansions for large order ---- */

/* I (kind 1) or K (2) is amp e^(eroot - elog) dsum or amp e^(elog - eroot) dsum. paramonly not 0: without dsum. nterms:
   0; or what an earlier call with the same z, fnu and work returned, for the other kind. work: 16 numbers. */
XEL_API void s17dew_f(Complex z, double fnu, Integer kind, Integer paramonly, double tol, Integer* nterms, Complex* amp,
                      Complex* elog, Complex* eroot, Complex* dsum, Complex work[], double explim);

/* J(z) = amp e^(eroot - elog) (Ai(airyarg) afac + Ai'(airyarg) bfac), the Airy functions scaled, for Re z >= 0 and
   Im z <= 0. paramonly 1: without afac and bfac. */
XEL_API void s17deu_f(Complex z, double fnu, Integer paramonly, double tol, Complex* amp, Complex* airyarg,
                      Complex* elog, Complex* eroot, Complex* afac, Complex* bfac, double explim);

/* ---- Values carried with a scale ---- */

/* sinh z and cosh z. */
XEL_API void s17dgu_f(Complex z, Complex* sh, Complex* ch);

/* nz = 1 when y, carried as a multiple by 1/tol, has lost digits of a part that counts: the smaller is at most ascle
   and not below tol times the larger. */
XEL_API void s17dgv_f(Complex y, Integer* nz, double ascle, double tol);

/* s1 := e^(-2 zr) s1, counted by iuf; 0 where that falls below e^-scalelim. When neither it nor s2 exceeds ascle, both
   become 0, iuf as well, and nz = 1. */
XEL_API void s17dgs_f(Complex zr, Complex* s1, Complex* s2, Integer* nz, double ascle, double scalelim, Integer* iuf);

/* y[0] and y[1] hold e^zr K of the orders fnu and fnu + 1, rz = 2/z. The first nz members underflow and become 0; the
   two after them hold K/tol; the others are left alone. */
XEL_API void s17dgw_f(Complex zr, double fnu, Integer n, Complex y[], Integer* nz, Complex rz, double ascle, double tol,
                      double explim);

#ifdef __cplusplus
}
#endif

#endif
