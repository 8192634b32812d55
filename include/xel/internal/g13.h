/* The workers behind xel/g13.h. Unless told otherwise they check none of their arguments and report through a code. */
#ifndef XEL_INTERNAL_G13_H
#define XEL_INTERNAL_G13_H

#include "xel/frame.h"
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

/* ---- Seasonal and transfer-function models ---- */

/* The orders in flat arrays: the seven of the noise, and behind each other b, q, p and r of all inputs. */
XEL_API void g13bxz(const Xel_ArimaOrders* arimav, const Xel_TransfOrders* transfv, Integer nseries, Integer mr[],
                    Integer mt[]);

/* Whether a factor 1 - c_1 B - ... - c_k B^k is stable: status is 1 if it is, 0 on the boundary within tol, else -1.
   det receives the product of 1 - a^2 over its partial autocorrelations a, as far as they are below 1; c is lost. */
XEL_API void g13aex(double c[], Integer k, double tol, double* det, Integer* status);

/* The responses out to the next nfv values `future` of an input with the orders b, q and p, npar = q + 1 + p parameters
   omega and delta from para[poffset] on, nx = b + q + 1 and nz = p + 1. From state[offset] on stand the last b + q
   inputs and the last p responses, the oldest first. x and z, nx and nz elements, are scratch. */
XEL_API void g13bhx(const double state[], Integer offset, Integer npar, double x[], Integer nx, double z[], Integer nz,
                    const double para[], Integer poffset, const double future[], double out[], Integer nfv);

/* The next nfv values fva of a series with a seasonal model and their standard deviations psi, for errors of this
   variance (mode = 1); or the weights psi with which an error enters the values from its own time on (mode = 0), and
   then state and fva aren't used. The nsa elements of state are the last of options.sttf from g13bec. w, e and a, of as
   many elements, are scratch. Without memory the results are NaN. */
XEL_API void g13bhy(const double state[], Integer nsa, Integer p, Integer d, Integer q, Integer bigp, Integer bigd,
                    Integer bigq, Integer s, const double phi[], const double theta[], const double sphi[],
                    const double stheta[], double constant, double variance, Integer nfv, double fva[], double psi[],
                    Integer mode, double w[], double e[], double a[]);

/* Tells of an iteration or, if comm has solution_report set, of the result: to options->print_fun, or on the file as
   options->print_level asks. The other arguments are the members of Xel_G13_Report. */
XEL_API void g13bfx(Integer iter, double rss, double objf, double para[], Integer npara, double sd[], double df,
                    Integer nfree, Integer kind[], Integer series[], Xel_Comm* comm, Xel_OutFile* outfile,
                    const Xel_G13_Opt* options);

/* g13asc with the orders mr as above, a column-major rcm and a failure indicator; ishow > 0 prints a report on the
   advisory unit (x04abf_f). liw is at least K, the largest order of a factor, and lwork at least
   (npar + m + 1) npar + K max(s, 1) + m.
   ifail: 1 arguments, 2 XE_G13AS_AR, 3 XE_G13AS_ZERO_VAR, 5 XE_G13AS_FACT, 6 XE_G13AS_DIAG */
XEL_API void g13asf_f(Integer n, const double v[], const Integer mr[], Integer m, const double par[], Integer npar,
                      Integer ishow, double r[], double rcm[], Integer ircm, double* chi, Integer* idf, double* siglev,
                      Integer iw[], Integer liw, double work[], Integer lwork, Integer* ifail);

/* Whether all eigenvalues wr + i wi of the companion matrix of np coefficients, each k by k and nn = k np rows in all,
   are below the bound in size; if so, rmax is the largest. a is scratch of nn by nn elements. ifail: 0, or 1 if there
   are no eigenvalues. */
XEL_API void g05hdz_f(Integer np, Integer k, const double par[], double a[], double wr[], double wi[], Integer iw[],
                      Integer nn, double bound, double* rmax, Boolean* ok, Integer* ifail);

/* For the factor 1 - par[offset] B^stride - ... of np coefficients: c receives these at their lags, of which there are
   lc = np stride, psi the weights of the inverse from lag 1 to m, and each column of x (m rows) from `offset` on a 1 at
   a coefficient's lag and then these weights. */
XEL_API void g13asy_f(const double par[], Integer np, double x[], Integer stride, Integer offset, double c[], Integer m,
                      Integer npar, double psi[], Integer lc);

/* The covariances rcm of the autocorrelations of n residuals, column-major with ircm >= m. ss is the season; x, m by
   npar, and c, with m elements, are scratch, and w and kmax aren't used. ierr: 0, or 1 if factors cancel. */
XEL_API void g13asx_f(const double par[], Integer p, Integer q, Integer bigp, Integer bigq, double x[], double w[],
                      double rcm[], Integer npar, Integer m, Integer ircm, Integer ss, double c[], Integer n,
                      Integer kmax, Integer* ierr);

/* ---- Changing variance ---- */

/* The negative logarithm of the likelihood that g13fac (g13faz), g13fcc (g13fcz) and g13fec (g13fez) maximise, without
   its constant, and its gradient. mode: 0 for the value, 1 the gradient, 2 both; any other finds the residuals alone.
   int_data: the number T of observations, q, p, -, 1 for the covariances as well, nreg, mn, isym, -, and for a code,
   which isn't 0 if there are none. real_data holds in this order, with n the number of parameters,
     y (T), h0, an unused element (g13faz) or two, the regressors column by column (nreg T), an unused element;
     residuals (T), variances (T), standard errors (n) and covariances (n n) for results;
     scratch of 2 n n + n elements.
   Where a variance isn't positive the value is 1e20. */
XEL_API void g13faz(Integer mode, Integer n, const double theta[], double* objf, double g[], Integer nstate,
                    Integer int_data[], double real_data[]);
XEL_API void g13fcz(Integer mode, Integer n, const double theta[], double* objf, double g[], Integer nstate,
                    Integer int_data[], double real_data[]);
XEL_API void g13fez(Integer mode, Integer n, const double theta[], double* objf, double g[], Integer nstate,
                    Integer int_data[], double real_data[]);

/* The same as objective functions of e04ucc, with the data in comm. */
XEL_API void g13fay(Integer n, const double theta[], double* objf, double g[], Xel_Comm* comm);
XEL_API void g13fcy(Integer n, const double theta[], double* objf, double g[], Xel_Comm* comm);
XEL_API void g13fey(Integer n, const double theta[], double* objf, double g[], Xel_Comm* comm);

#ifdef __cplusplus
}
#endif

#endif
