/* The workers under the polynomial solvers. They check nothing, and report only where they have a failure indicator. */
#ifndef XEL_INTERNAL_C02_H
#define XEL_INTERNAL_C02_H

#include "xel/c02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* c02afc and c02agc without their checks. ierr returns 0, XE_ALLOC_FAIL, XE_POLY_NOT_CONV or XE_POLY_OVFLOW. */
XEL_API void c02afz(const Complex a[], Integer n, const Boolean* scale, Complex z[], Integer* ierr);
XEL_API void c02agz(const double a[], Integer n, const Boolean* scale, double zero[], Integer* ierr);

/* c02akc and c02alc with a failure indicator (xel/internal/frame.h): 1 the first coefficient is zero, 2 overflow, 3 no
   convergence. */
XEL_API void c02akf_f(double u, double r, double s, double t, double zeror[3], double zeroi[3], double errest[3],
                      Integer* ifail);
XEL_API void c02alf_f(double e, double a, double b, double c, double d, double zeror[4], double zeroi[4],
                      double errest[4], Integer* ifail);

/* ---- Exponents ---- */

/* The machine's arithmetic. Functions below that take it, or the limits, don't read them: there is one arithmetic. */
typedef struct Xel_Poly_Model {
    double tiny, huge, eps;
    double almost_base; /* (1 - eps) base */
    double big_power;   /* huge / almost_base */
    Integer base, emin, emax;
    Integer emin_m1, emax_m1;
} Xel_Poly_Model;

typedef struct Xel_Poly_Limits {
    Integer exp_depth;
    double finity;
    Integer large_exp;
    double sqrt_finity, sqrt_tiny, tiny, eps;
    Integer emin_m1, emax_m1;
} Xel_Poly_Limits;

/* Fills m, and returns the e of x = f 2^e with 1/2 <= |f| < 1: 0 for 0, 1024 for what is not finite. */
XEL_API Integer c02agx(double x, Xel_Poly_Model* m);
/* x 2^k, and x with its exponent replaced by e. */
XEL_API double c02agy(double x, Integer k, const Xel_Poly_Model* m);
XEL_API double c02agr(double x, Integer e, const Xel_Poly_Model* m);
/* Whether x is zero. */
XEL_API Boolean c02ags(double x);

/* ---- Values of a polynomial a[0] z^n + ... + a[n] ----

   p, dp, d2p: p, p' and p'' / 2; err: a bound on the rounding error of p. ovf returns TRUE if one of them is out of
   range; only p is written then. b, n + 1 elements: the first n are the coefficients of p(t) / (t - z) but for the
   remainder; those of c02agw, n - 1, belong to p(t) / ((t - z) (t - conj z)). */

/* A real one at x, and at x + iy; a complex one at z. */
XEL_API void c02agv(double x, Integer n, const double a[], double* p, double* dp, double* d2p, double* err, double b[],
                    Boolean* ovf, const Xel_Poly_Limits* lim);
XEL_API void c02agw(double x, double y, Integer n, const double a[], Complex* p, Complex* dp, Complex* d2p, double* err,
                    double b[], Boolean* ovf, const Xel_Poly_Limits* lim);
XEL_API void c02afy(Complex z, Integer n, const Complex a[], Complex* p, Complex* dp, Complex* d2p, double* err,
                    Complex b[], Boolean* ovf, Xel_Poly_Limits lim);

/* ---- Quadratics ---- */

/* The zeros of a w^2 + b w + c, zsm the smaller one. flag is written only for a = 0, as TRUE; zlg is 2^1022 then (both
   of its parts in c02agu). c02agu and c02afx are otherwise the same. */
XEL_API void c02agt(double a, double b, double c, Complex* zsm, Complex* zlg, Boolean* flag, const Xel_Poly_Limits* lim,
                    Xel_Poly_Model* m);
XEL_API void c02agu(Complex a, Complex b, Complex c, Complex* zsm, Complex* zlg, Boolean* flag,
                    const Xel_Poly_Limits* lim, Xel_Poly_Model* m);
XEL_API void c02afx(Complex a, Complex b, Complex c, Complex* zsm, Complex* zlg, Boolean* flag,
                    const Xel_Poly_Limits* lim, Xel_Poly_Model* m);

/* q := x / y. fail: whether it is out of range, where the parts of q become +-2^1022, or y is zero. */
XEL_API void c02afw(const Complex* x, const Complex* y, Complex* q, Boolean* fail);

#ifdef __cplusplus
}
#endif

#endif
