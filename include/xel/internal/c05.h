/* The workers under the equation solvers. They check nothing and report nothing, but for c05azf_f. */
#ifndef XEL_INTERNAL_C05_H
#define XEL_INTERNAL_C05_H

#include "xel/c05.h"

#ifdef __cplusplus
extern "C" {
#endif

/* c05azc with a failure indicator (xel/internal/frame.h), set when ind returns as 0: 1 the signs are equal; 2 ind, 3
   xtol or ir is refused; 4 probably a pole; 5 no improvement is possible. */
XEL_API void c05azf_f(double* x, double* y, double* fx, double xtol, Integer ir, double c[17], Integer* ind,
                      Integer* ifail);

/* ---- The hybrid method ----

   Solve f(x) = 0 as c05nbc and its kin do, with more to choose.
     maxfev     the most evaluations
     ml, mu     the diagonals of the Jacobian below and above the main one that may hold nonzeros; n - 1 for all
     epsfcn     the relative error of f, if larger than the machine precision
     diag       the scale of each variable, if mode is 2; else it is taken from the Jacobian
     factor     bounds the first step, relative to the length of diag * x (100 suits most problems)
     nprint     if positive, fcn is called with userflag 0 before every nprint-th step and at the end, to look at x
                and fvec
     info       0 success; 1 diag[j] <= 0; 2 maxfev; 3 xtol is too small; 4, 5 no progress; negative: fcn's userflag
     nfev       evaluations of f, those for differences included; njev: of the caller's Jacobian
     fjac, r    return the factors of the last Jacobian: Q, n by n, and R, packed by rows, n (n + 1) / 2 elements
     qtf        returns Q' f; wa1 to wa4: working space, n elements each */
XEL_API void c05ncs(Xel_Equations fcn, Integer n, double x[], double fvec[], double xtol, Integer maxfev, Integer ml,
                    Integer mu, double epsfcn, double diag[], Integer mode, double factor, Integer nprint,
                    Integer* info, Integer* nfev, double fjac[], Integer ldfjac, double r[], double qtf[], double wa1[],
                    double wa2[], double wa3[], double wa4[]);
XEL_API void c05tcs(Xel_EquationsWithComm fcn, Integer n, double x[], double fvec[], double xtol, Integer maxfev,
                    Integer ml, Integer mu, double epsfcn, double diag[], Integer mode, double factor, Integer nprint,
                    Integer* info, Integer* nfev, double fjac[], Integer ldfjac, double r[], double qtf[], double wa1[],
                    double wa2[], double wa3[], double wa4[], Xel_Comm* comm);
XEL_API void c05pcz(Xel_EquationsJacobian fcn, Integer n, double x[], double fvec[], double fjac[], Integer ldfjac,
                    double xtol, Integer maxfev, double diag[], Integer mode, double factor, Integer nprint,
                    Integer* info, Integer* nfev, Integer* njev, double r[], double qtf[], double wa1[], double wa2[],
                    double wa3[], double wa4[]);
XEL_API void c05ucz(Xel_EquationsJacobianWithComm fcn, Integer n, double x[], double fvec[], double fjac[],
                    Integer ldfjac, double xtol, Integer maxfev, double diag[], Integer mode, double factor,
                    Integer nprint, Integer* info, Integer* nfev, Integer* njev, double r[], double qtf[], double wa1[],
                    double wa2[], double wa3[], double wa4[], Xel_Comm* comm);

/* ---- Its pieces. Matrices are row-major. ---- */

/* fjac := the Jacobian at x by differences, given fvec = f(x). iflag is passed to fcn; a negative value that fcn stores
   there ends it at once, and x stays as fcn saw it. wa1, wa2: n elements each. */
XEL_API void c05ncv(Xel_Equations fcn, Integer n, double x[], const double fvec[], double fjac[], Integer ldfjac,
                    Integer* iflag, Integer ml, Integer mu, double epsfcn, double wa1[], double wa2[]);
XEL_API void c05tcv(Xel_EquationsWithComm fcn, Integer n, double x[], const double fvec[], double fjac[],
                    Integer ldfjac, Integer* iflag, Integer ml, Integer mu, double epsfcn, double wa1[], double wa2[],
                    Xel_Comm* comm);

/* Factorises a = Q R, n by n. R's upper triangle replaces that of a, its diagonal goes to rdiag, and vectors that stand
   for Q to the rest of a; acnorm returns the lengths of the columns of a. c05ncw turns the vectors into Q; wa: n
   elements. */
XEL_API void c05ncx(Integer n, double a[], Integer lda, double rdiag[], double acnorm[]);
XEL_API void c05ncw(Integer n, double q[], Integer ldq, double wa[]);

/* x := the dogleg step: the solution of R x = qtb if diag * x is no longer than delta, else the best point on the path
   to it that is. R is packed by rows. */
XEL_API void c05ncu(Integer n, double r[], const double diag[], const double qtb[], double delta, double x[],
                    double wa1[], double wa2[]);

/* s := (s + u v') G, where the rotations G keep s an m by n lower trapezoid, packed by columns. v and w return G; sing,
   whether a diagonal element is 0. c05ncy multiplies a, m by n, by the same G. */
XEL_API void c05ncz(Integer m, Integer n, double s[], const double u[], double v[], double w[], Boolean* sing);
XEL_API void c05ncy(Integer m, Integer n, double a[], Integer lda, const double v[], const double w[]);

/* The Euclidean length of x, without overflow on the way. */
XEL_API double c05nct(Integer n, const double x[]);

#ifdef __cplusplus
}
#endif

#endif
