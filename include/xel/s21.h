/* Elliptic integrals, elliptic functions and theta functions. */
#ifndef XEL_S21_H
#define XEL_S21_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Carlson's symmetric elliptic integrals. Each is an integral over t from 0 to infinity. They return 0 for arguments
   that they refuse: XE_REAL_ARG_LT for a negative one or one too small, XE_REAL_ARG_EQ and XE_REAL_ARG_LE for zeros,
   XE_REAL_ARG_GE and XE_REAL_ARG_GT for one too large.

   Legendre's integrals for |phi| <= pi/2, with s = sin phi, x = cos^2 phi, y = 1 - m s^2 and the parameter m = k^2, are
   F(phi | m) = s RF(x, y, 1), E(phi | m) = F - m s^3 RD(x, y, 1) / 3 and
   Pi(n; phi | m) = F + n s^3 RJ(x, y, 1, 1 - n s^2) / 3. The complete ones, K(m) and so on, have s = 1 and x = 0;
   E(1) = 1, where RF and RD are infinite. F(phi + pi | m) = F(phi | m) + 2 K(m), and so for the others. */

/* RC(x, y) = 1/2 int (t + x)^(-1/2) (t + y)^-1 dt, for x >= 0 and y != 0; the principal value for y < 0. */
XEL_API double s21bac(double x, double y, XelError* fail);

/* RF(x, y, z) = 1/2 int ((t + x) (t + y) (t + z))^(-1/2) dt, for arguments >= 0 of which at most one is 0. */
XEL_API double s21bbc(double x, double y, double z, XelError* fail);

/* RD(x, y, z) = 3/2 int ((t + x) (t + y))^(-1/2) (t + z)^(-3/2) dt, for x, y >= 0, z > 0, x + y and z at least
   1.6e-205, all below 5.2e202. */
XEL_API double s21bcc(double x, double y, double z, XelError* fail);

/* RJ(x, y, z, r) = 3/2 int ((t + x) (t + y) (t + z))^(-1/2) (t + r)^-1 dt, for x, y, z >= 0 and r != 0, |r| and the sum
   of any two others at least 2.8e-103, all at most 1.4e102; the principal value for r < 0. */
XEL_API double s21bdc(double x, double y, double z, double r, XelError* fail);

/* The Jacobian elliptic functions sn, cn and dn of z for the parameter ak2 = k^2. Refuses ak2 outside 0 .. 1 (XE_REAL)
   and parts of z beyond 6.7e153 (XE_COMPLEX), and sets them to 0 then. */
XEL_API void s21cbc(Complex z, double ak2, Complex* sn, Complex* cn, Complex* dn, XelError* fail);

/* The theta function of the number k and the nome q at x, with period 1 in x, 2 for k = 1 and 2:
   k = 1: 2 q^(1/4) (sin pi x - q^2 sin 3 pi x + q^6 sin 5 pi x - ...)
   k = 2: 2 q^(1/4) (cos pi x + q^2 cos 3 pi x + q^6 cos 5 pi x + ...)
   k = 3: 1 + 2 (q cos 2 pi x + q^4 cos 4 pi x + q^9 cos 6 pi x + ...)
   k = 0 and 4: 1 - 2 (q cos 2 pi x - q^4 cos 4 pi x + q^9 cos 6 pi x - ...)
   Refuses k outside 0 .. 4 (XE_INT), q outside 0 .. 1 and, for q = 1 and k = 1 or 2, the x where the function would be
   infinite (XE_REAL); returns 0 then. Where it is infinite for the other k, it returns the largest number
   (XE_INFINITE). */
XEL_API double s21ccc(Integer k, double x, double q, XelError* fail);

/* The general elliptic integral of the second kind: the integral of
   (a + b t^2) / ((1 + t^2) sqrt((1 + t^2) (1 + akp^2 t^2))) over t from 0 to z. For z = tan phi, 0 <= phi < pi/2, and
   akp^2 = 1 - m it is F(phi | m) with a = b = 1 and E(phi | m) with a = 1, b = akp^2. Refuses Re z < 0 or a part of z
   beyond 1.9e51 (XE_COMPLEX) and |akp| beyond it (XE_REAL). Its poles i and -i give XE_S21_CONV. It returns 0 then. */
XEL_API Complex s21dac(Complex z, double akp, double a, double b, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
