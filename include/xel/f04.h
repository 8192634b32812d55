/* Linear equations.

   Matrices are passed as a pointer and a trailing dimension (tda), the distance between rows, at least the number of
   columns. Every function reports to fail (see frame.h); when it refuses an argument, no array has changed. */
#ifndef XEL_F04_H
#define XEL_F04_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- A X = B with a factorised A of order n, and nrhs columns of B. Factors are only read, so that several threads
   may solve with them at the same time ---- */

/* The factors of f03afc and f03ahc. X takes the place of B. */
XEL_API void f04ajc(Integer n, Integer nrhs, const double a[], Integer tda, const Integer pivot[], double b[],
                    Integer tdb, XelError* fail);
XEL_API void f04akc(Integer n, Integer nrhs, const Complex a[], Integer tda, const Integer pivot[], Complex b[],
                    Integer tdb, XelError* fail);
/* The factor of f03aec, and for a Hermitian matrix that of f01bnc. x may be b. */
XEL_API void f04agc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
                    Integer tdb, double x[], Integer tdx, XelError* fail);
XEL_API void f04awc(Integer n, Integer nrhs, const Complex a[], Integer tda, const double diag_inv[], const Complex b[],
                    Integer tdb, Complex x[], Integer tdx, XelError* fail);

/* The factors L, D of f01mcc in al, d and row: solves L D L' X = B for selct = Xel_LDLTX, L D X = B for Xel_LDX, D L' X
   = B for Xel_DLTX, L L' X = B for Xel_LLTX, L X = B for Xel_LX and L' X = B for Xel_LTX. x may be b. XE_ZERO_DIAG: D
   is needed and has a zero. XE_NOT_UNIT_DIAG: L has another diagonal than ones. */
XEL_API void f04mcc(Xel_SkylineSolve selct, Integer n, Integer nrhs, const double al[], Integer lal, const double d[],
                    const Integer row[], const double b[], Integer tdb, double x[], Integer tdx, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
