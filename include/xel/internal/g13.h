/* The workers behind the spectra and Kalman filters of xel/g13.h. They check none of their arguments and report through
   a code. */
#ifndef XEL_INTERNAL_G13_H
#define XEL_INTERNAL_G13_H

#include "xel/g13.h"

#ifdef __cplusplus
extern "C" {
#endif

/* correction is 0 for none, 1 for the mean, 2 for a straight line. window is 5 for the averages of g13cbc; or 1 to 4
   for the weights that g13caw gives the covariances up to lag mw - 1: all equal, Bartlett's, Tukey's and Parzen's. */
XEL_API double g13caw(Integer window, double x, double pi);        /* of the lag x mw */
XEL_API void g13cax(double x[], Integer n, Integer nt, double pi); /* tapers nt values at either end */
XEL_API void g13cay(double x[], Integer n, Integer correction);    /* subtracts it */

/* The spectrum of the first nx of nxg >= kc elements of xg, in whose place it comes. c[0] is the shape pw for the
   window 5; for the others c receives nc >= mw autocovariances, or holds them already if ic isn't 0, and l <= nxg.
   code: 0; 2, 20 kc or 3, 30 l has a prime factor above 19, or too many; 4 an estimate is negative, and nothing is
   logged; 5 there are no confidence limits; 6 anything else */
XEL_API void g13caz(Integer nx, Integer correction, double px, Integer window, Integer mw, Integer ic, Integer nc,
                    double c[], Integer kc, Integer l, Integer logged, Integer nxg, double xg[], Integer* ng,
                    double stats[4], Integer* code);

/* The cross spectrum of two series, real parts in the place of the first and imaginary parts in that of the second. is
   is as in g13cdc. cxy and cyx are the covariances at the lags 0, 1, ... and 0, -1, ...; cxy[0] is pw for the window 5.
   code: stays, or 22, 23 for kc and 32, 33 for l as above, 3 for anything else */
XEL_API void g13ccz(Integer nxy, Integer correction, double pxy, Integer window, Integer mw, Integer is, Integer ic,
                    Integer nc, double cxy[], double cyx[], Integer kc, Integer l, Integer nxyg, double xg[],
                    double yg[], Integer* ng, Integer* code);

/* Element p, |p| <= n, of a Hermitian sequence in half-complex storage. */
XEL_API void g13ccy(const double z[], Integer n, Integer p, double* re, double* im);

/* g13cec, g13cfc and g13cgc with the parts of the cross spectrum apart. code stays or becomes 2 to 4 for a spectrum
   that is of no use somewhere (cross, negative, zero); 5 for one too large; 6 or 9 for any other failure; 7, 8 for l as
   above. */
XEL_API void g13cez(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
                    const double stats[], double amplitude[], double amplitude_lower[], double amplitude_upper[],
                    double* coh_test, double coherency[], double coherency_lower[], double coherency_upper[],
                    Integer* code);
XEL_API void g13cfz(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
                    const double stats[], double gain[], double gain_lower[], double gain_upper[], double phase[],
                    double phase_lower[], double phase_upper[], Integer* code);
XEL_API void g13cgz(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
                    const double stats[], Integer l, Integer n, double noise[], double* noise_lower,
                    double* noise_upper, double impulse[], double* impulse_se, Integer* code);

/* The reciprocal condition number in the 1-norm of a triangle, upper for kind = UpperTriangular. code: 0, 1 for a
   singular one, 2 without memory. */
XEL_API void g13exy(MatrixKind kind, Integer n, const double t[], Integer tdt, double* rcond, Integer* code);

#ifdef __cplusplus
}
#endif

#endif
