/* The workers under the integrators: the rules for one subinterval, the drivers that apply them, what the drivers
   share, and others of their kind. They check nothing, and report only where they have a failure indicator. Where a
   worker comes twice, the second one takes an integrand with the caller's record, and the record as a further last
   argument. */
#ifndef XEL_INTERNAL_D01_H
#define XEL_INTERNAL_D01_H

#include "xel/d01.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Shared pieces ---- */

/* Chooses the next subinterval to bisect. Subintervals are numbered from 1; err has their errors, order their numbers
   by decreasing error. maxerr was bisected into itself and last (the smaller error); nrmax, from 1, is its place in
   order. On return maxerr = order[nrmax - 1] is the next one, and errmax its error. limit: the most subintervals. */
XEL_API void d01ajx(Integer limit, Integer last, Integer* maxerr, double* errmax, const double err[], Integer order[],
                    Integer* nrmax);

/* The epsilon algorithm: the limit of a sequence whose newest element was put at epstab[n - 1], and the estimate of its
   error, 2^1022 for none. Start with n = 1 and nres = 0, raise n by 1 before each further element, and leave epstab and
   res3la alone: n may come back smaller. */
XEL_API void d01ajy(Integer* n, double epstab[52], double* result, double* abserr, double res3la[3], Integer* nres);

/* The Chebyshev coefficients of degree 12 and 24 through the values at cos(k pi / 24), k = 0 .. 24, of which the first
   and the last are given by half. x is not read. */
XEL_API void d01anx(const double x[11], const double fval[25], double cheb12[13], double cheb24[25]);

/* Weight functions for d01apz: cos(omega x) (trig 1) or sin(omega x) (2); the algebraic weight of d01apc with the kinds
   1 (Xel_Alg) to 4; 1 / (x - c). For other kinds the first two are 0. */
XEL_API double d01any(double x, double omega, double p2, double p3, double p4, Integer trig);
XEL_API double d01apy(double x, double a, double b, double alfa, double beta, Integer kind);
XEL_API double d01aqz(double x, double c, double p2, double p3, double p4, Integer kp);

/* The moments of the algebraic weight for d01apx: those of the two powers, and of the logarithms that the kind has. */
XEL_API void d01apw(double alfa, double beta, double ma[25], double mb[25], double la[25], double lb[25], Integer kind);

/* ---- Rules ----

   They integrate over one subinterval and add the number of evaluations to fun_count. abserr: the estimate of the
   error; resabs: the integral of |f|; resasc: the integral of |f - its mean|. */

/* 21 and 61 points. */
XEL_API void d01ajz(Xel_Integrand f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
                    Integer* fun_count);
XEL_API void d01sjz(Xel_IntegrandWithComm f, double a, double b, double* result, double* abserr, double* resabs,
                    double* resasc, Integer* fun_count, Xel_Comm* comm);
XEL_API void d01akz(Xel_Integrand f, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
                    Integer* fun_count);
XEL_API void d01skz(Xel_IntegrandWithComm f, double a, double b, double* result, double* abserr, double* resabs,
                    double* resasc, Integer* fun_count, Xel_Comm* comm);

/* 15 points, with a weight w that also receives p1 to p4 and kp. */
typedef double (*Xel_WeightFunction)(double x, double p1, double p2, double p3, double p4, Integer kp);
XEL_API void d01apz(Xel_Integrand f, Xel_WeightFunction w, double p1, double p2, double p3, double p4, Integer kp,
                    double a, double b, double* result, double* abserr, double* resabs, double* resasc,
                    Integer* fun_count);
XEL_API void d01spz(Xel_IntegrandWithComm f, Xel_WeightFunction w, double p1, double p2, double p3, double p4,
                    Integer kp, double a, double b, double* result, double* abserr, double* resabs, double* resasc,
                    Integer* fun_count, Xel_Comm* comm);

/* 15 points on the part of an infinite range where t is between a and b, as d01amc has it. inf: 1 upwards from boun, -1
   downwards, 2 over all numbers. */
XEL_API void d01amz(Xel_Integrand f, double boun, Integer inf, double a, double b, double* result, double* abserr,
                    double* resabs, double* resasc, Integer* fun_count);
XEL_API void d01smz(Xel_IntegrandWithComm f, double boun, Integer inf, double a, double b, double* result,
                    double* abserr, double* resabs, double* resasc, Integer* fun_count, Xel_Comm* comm);

/* The trigonometric weight, omega >= 0: nev = 15 points, or 25 where a subinterval has more than two thirds of a
   period. moments has max_rows rows of 25 numbers for the levels of bisection; lev is that of [a, b]. Start with
   rows_used = 0. reuse is not read. */
XEL_API void d01anw(Xel_Integrand f, double a, double b, double omega, Integer trig, Integer lev, Integer max_rows,
                    Integer reuse, double* result, double* abserr, Integer* nev, double* absint, double* dev,
                    Integer* rows_used, double moments[], Integer* fun_count);
XEL_API void d01snw(Xel_IntegrandWithComm f, double a, double b, double omega, Integer trig, Integer lev,
                    Integer max_rows, Integer reuse, double* result, double* abserr, Integer* nev, double* absint,
                    double* dev, Integer* rows_used, double moments[], Integer* fun_count, Xel_Comm* comm);

/* The algebraic weight on the part [lo, hi] of [a, b]: nev = 25 points at a singular end, else 15, and only then
   resasc. */
XEL_API void d01apx(Xel_Integrand f, double a, double b, double lo, double hi, double alfa, double beta,
                    const double ma[25], const double mb[25], const double la[25], const double lb[25], double* result,
                    double* abserr, double* resasc, Integer kind, Integer* nev, Integer* fun_count);
XEL_API void d01spx(Xel_IntegrandWithComm f, double a, double b, double lo, double hi, double alfa, double beta,
                    const double ma[25], const double mb[25], const double la[25], const double lb[25], double* result,
                    double* abserr, double* resasc, Integer kind, Integer* nev, Integer* fun_count, Xel_Comm* comm);

/* The weight 1 / (x - c), a < b: nev = 25 points where c is inside or near, else 15. Then rule_flag falls by 1, unless
   the error is as large as the variation of the integrand. */
XEL_API void d01aqy(Xel_Integrand f, double a, double b, double c, double* result, double* abserr, Integer* rule_flag,
                    Integer* nev, Integer* fun_count);
XEL_API void d01sqy(Xel_IntegrandWithComm f, double a, double b, double c, double* result, double* abserr,
                    Integer* rule_flag, Integer* nev, Integer* fun_count, Xel_Comm* comm);

/* ---- Drivers ----

   They do the work of the public functions with the same letters, for tolerances >= 0. beg, end, err, res, order and
   level have limit entries: the ends of the subintervals, their errors and integrals in the order in which they arose,
   and work space, whose first entry (of level where there is one, else of order) is their number on return. neval: the
   evaluations of f, which are also added to fun_count. status: 0, or 1 to 5 for the failures in the order in which
   d01.h lists them; message receives the text that goes with 3. */

XEL_API void d01ajv(Xel_Integrand f, double a, double b, double epsabs, double epsrel, double beg[], double end[],
                    double err[], double res[], Integer limit, Integer order[], double* result, double* abserr,
                    Integer* neval, Integer* status, Integer* fun_count, char message[512]);
XEL_API void d01sjv(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* status, Integer* fun_count, char message[512],
                    Xel_Comm* comm);

/* key, from 1 to 6, widens what counts as too short to be bisected; d01akc has 6. */
XEL_API void d01akv(Xel_Integrand f, double a, double b, Integer key, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* num_subint, Integer* status, Integer* fun_count,
                    char message[512]);
XEL_API void d01skv(Xel_IntegrandWithComm f, double a, double b, Integer key, double epsabs, double epsrel,
                    double beg[], double end[], double err[], double res[], Integer limit, Integer order[],
                    double* result, double* abserr, Integer* neval, Integer* num_subint, Integer* status,
                    Integer* fun_count, char message[512], Xel_Comm* comm);

/* points: the npts2 - 2 < limit break points; pts receives them in order, with the ends of the range. status 6: one of
   them lies outside. raised is not used. */
XEL_API void d01alv(Xel_Integrand f, double a, double b, Integer npts2, const double points[], double pts[],
                    double epsabs, double epsrel, double beg[], double end[], double err[], double res[], Integer limit,
                    Integer order[], Integer level[], Integer raised[], double* result, double* abserr, Integer* neval,
                    Integer* status, Integer* fun_count, char message[512]);
XEL_API void d01slv(Xel_IntegrandWithComm f, double a, double b, Integer npts2, const double points[], double pts[],
                    double epsabs, double epsrel, double beg[], double end[], double err[], double res[], Integer limit,
                    Integer order[], Integer level[], Integer raised[], double* result, double* abserr, Integer* neval,
                    Integer* status, Integer* fun_count, char message[512], Xel_Comm* comm);

/* inf: 1 upwards from bound, -1 downwards, 2 over all numbers, where status 7 takes the place of 3. */
XEL_API void d01amv(Xel_Integrand f, double bound, Integer inf, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* status, Integer* fun_count, char message[512]);
XEL_API void d01smv(Xel_IntegrandWithComm f, double bound, Integer inf, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* status, Integer* fun_count, char message[512],
                    Xel_Comm* comm);

/* trig: 1 cosine, 2 sine. call_no 1 begins with new moments; a higher one takes those of the last call, whose range had
   the same length. */
XEL_API void d01anv(Xel_Integrand f, double a, double b, double epsabs, double epsrel, double beg[], double end[],
                    double err[], double res[], double moments[], Integer max_rows, Integer limit, Integer order[],
                    Integer level[], double* result, double* abserr, double omega, Integer trig, Integer call_no,
                    Integer* rows_used, Integer* neval, Integer* status, Integer* fun_count, char message[512]);
XEL_API void d01snv(Xel_IntegrandWithComm f, double a, double b, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], double moments[], Integer max_rows, Integer limit,
                    Integer order[], Integer level[], double* result, double* abserr, double omega, Integer trig,
                    Integer call_no, Integer* rows_used, Integer* neval, Integer* status, Integer* fun_count,
                    char message[512], Xel_Comm* comm);

/* kind: 1 (Xel_Alg) to 4. limit is at least 2. */
XEL_API void d01apv(Xel_Integrand f, double a, double b, double alfa, double beta, double epsabs, double epsrel,
                    double beg[], double end[], double err[], double res[], Integer limit, Integer order[],
                    Integer kind, double* result, double* abserr, Integer* neval, Integer* status, Integer* fun_count,
                    char message[512]);
XEL_API void d01spv(Xel_IntegrandWithComm f, double a, double b, double alfa, double beta, double epsabs, double epsrel,
                    double beg[], double end[], double err[], double res[], Integer limit, Integer order[],
                    Integer kind, double* result, double* abserr, Integer* neval, Integer* status, Integer* fun_count,
                    char message[512], Xel_Comm* comm);

XEL_API void d01aqv(Xel_Integrand f, double a, double b, double c, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* num_subint, Integer* status, Integer* fun_count,
                    char message[512]);
XEL_API void d01sqv(Xel_IntegrandWithComm f, double a, double b, double c, double epsabs, double epsrel, double beg[],
                    double end[], double err[], double res[], Integer limit, Integer order[], double* result,
                    double* abserr, Integer* neval, Integer* num_subint, Integer* status, Integer* fun_count,
                    char message[512], Xel_Comm* comm);

/* omega is not 0. fail hears of each interval that fails. status: 0, 7 (intervals failed), 8 (max_intervals are not
   enough) or 9 (the sum doesn't converge). level[0] is the largest number of subintervals of one interval; message is
   not used. */
XEL_API void d01asv(Xel_Integrand f, double a, double epsabs, double beg[], double end[], double err[], double res[],
                    double moments[], Integer max_rows, double interval_error[], double interval_result[],
                    Integer interval_flag[], Integer max_intervals, Integer limit, Integer order[], Integer level[],
                    double* result, double* abserr, double omega, Integer trig, Integer* intervals, Integer* neval,
                    Integer* status, Integer* fun_count, char message[512], XelError* fail);
XEL_API void d01ssv(Xel_IntegrandWithComm f, double a, double epsabs, double beg[], double end[], double err[],
                    double res[], double moments[], Integer max_rows, double interval_error[], double interval_result[],
                    Integer interval_flag[], Integer max_intervals, Integer limit, Integer order[], Integer level[],
                    double* result, double* abserr, double omega, Integer trig, Integer* intervals, Integer* neval,
                    Integer* status, Integer* fun_count, char message[512], XelError* fail, Xel_Comm* comm);

/* ---- Gauss rules ----

   The rules of d01bbc: Legendre, rational, Laguerre, Hermite. ifail: 0; 1 if a smaller rule was used; 2 for refused a
   and b, with all weights 0; 3 if normal weights underflowed. */
XEL_API void d01baz(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[],
                    Integer* ifail);
XEL_API void d01bay(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[],
                    Integer* ifail);
XEL_API void d01bax(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[],
                    Integer* ifail);
XEL_API void d01baw(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[],
                    Integer* ifail);

/* ---- Two variables ---- */

/* The integral ans of f(x, y) for y from ya to yb and x from phi1(y) to phi2(y), to the accuracy absacc, with npts <=
   65025 evaluations. The error number is 10 for each y where the integral over x doesn't converge, and 1 if that over y
   doesn't; ans holds the best value all the same. d01daf_c passes user on to the functions. */
typedef double (*Xel_Curve)(double y);
typedef double (*Xel_PlaneIntegrand)(double x, double y);
XEL_API void d01daf_f(double ya, double yb, Xel_Curve phi1, Xel_Curve phi2, Xel_PlaneIntegrand f, double absacc,
                      double* ans, Integer* npts, Integer* ifail);
typedef double (*Xel_CurveWithUser)(double y, void* user);
typedef double (*Xel_PlaneIntegrandWithUser)(double x, double y, void* user);
XEL_API void d01daf_c(double ya, double yb, Xel_CurveWithUser phi1, Xel_CurveWithUser phi2,
                      Xel_PlaneIntegrandWithUser f, double absacc, double* ans, Integer* npts, void* user,
                      Integer* ifail);

/* ---- Monte Carlo ---- */

/* What d01gbc does once its arguments are checked; mincls < 0 continues with what the arrays hold. count to point have
   ndim entries each, rest has lrest: 3 ndim for one iteration, more for many, the last two being kept for the next
   call. status: 0, or 2 when maxcls is not enough. */
XEL_API void d01gbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
                    Xel_PointIntegrand functn, double eps, double* acc, double count[], double place[], double edge[],
                    double first[], double range[], double width[], double point[], Integer lrest, double rest[],
                    double* finest, Integer* status);
XEL_API void d01xbz(Integer ndim, const double a[], const double b[], Integer* mincls, Integer maxcls,
                    Xel_PointIntegrandWithComm functn, double eps, double* acc, double count[], double place[],
                    double edge[], double first[], double range[], double width[], double point[], Integer lrest,
                    double rest[], double* finest, Integer* status, Xel_Comm* comm);

#ifdef __cplusplus
}
#endif

#endif
