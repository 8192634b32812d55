/* Equations: a zero of a function in an interval, a solution of a system, and a check of its Jacobian. */
#ifndef XEL_C05_H
#define XEL_C05_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- One equation: secant and rational steps with bisection (Bus and Dekker) ----

   Each solver comes twice: the second one takes functions that also receive the caller's record, untouched (it may be
   NULL). So it is with the systems below. */
typedef double (*Xel_Function)(double x);
typedef double (*Xel_FunctionWithComm)(double x, Xel_Comm* comm);

/* Finds a zero x of a continuous f between a and b, where f has opposite signs (else XE_FUNC_END_VAL). It ends where x
   is known to within xtol > 0, or at the first value |f(x)| < ftol; ftol may be 0, but for a zero at a or b it has to
   exceed the rounding errors of f. Refuses a == b.
     XE_PROBABLE_POLE   f changes its sign by way of infinity. This shows only when |f| has grown 1e8 times, which a
                        coarse xtol doesn't wait for: where f may have poles, look at f(x) at the end
     XE_XTOL_TOO_SMALL  the accuracy is out of reach, or f(x) is not a number */
XEL_API void c05adc(double a, double b, double* x, Xel_Function f, double xtol, double ftol, XelError* fail);
XEL_API void c05sdc(double a, double b, double* x, Xel_FunctionWithComm f, double xtol, double ftol, Xel_Comm* comm,
                    XelError* fail);

/* Finds a zero like c05adc, but the caller evaluates f himself:

       ind = 1;                                      ( or, when both values are known: )
       x = a; y = b;                                 ( ind = -1; fx = f(a); c[0] = f(b); )
       c05azc(&x, &y, &fx, xtol, ir, c, &ind, &fail);
       while (ind != 0) {
           fx = f(x);
           c05azc(&x, &y, &fx, xtol, ir, c, &ind, &fail);
       }

   At the end x is the zero, and y the other end of the interval that encloses it. xtol > 0 bounds the error (ir = 1),
   the error relative to |x| (ir = 2) or to the larger of |x| and 1 (ir = 0). c holds all that the search knows; leave
   it alone. Refuses other values of ind and ir (XE_ARG_INVALID); fails like c05adc. As long as all is well fail.code is
   XE_NOERROR, and a handler isn't called. */
XEL_API void c05azc(double* x, double* y, double* fx, double xtol, Integer ir, double c[17], Integer* ind,
                    XelError* fail);

/* ---- Systems of equations: Powell's hybrid method ----

   The caller's function computes f(x) into fvec, for n equations in n unknowns; in the second form also the Jacobian:
   fjac[i * tdfjac + j] is the derivative of f_i by x_j. userflag says what is wanted: 1 fvec; 2 the Jacobian, in the
   first form fvec again. To stop the solver, store a negative value there; it ends with XE_USER_STOP, and the value in
   errnum. */
typedef void (*Xel_Equations)(Integer n, const double x[], double fvec[], Integer* userflag);
typedef void (*Xel_EquationsWithComm)(Integer n, const double x[], double fvec[], Integer* userflag, Xel_Comm* comm);
typedef void (*Xel_EquationsJacobian)(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac,
                                      Integer* userflag);
typedef void (*Xel_EquationsJacobianWithComm)(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac,
                                              Integer* userflag, Xel_Comm* comm);

/* Solve f(x) = 0 from the starting point x, to an estimated relative accuracy of xtol >= 0 (1e-8 suits most problems).
   That is the accuracy of x as a whole: beside large unknowns, small ones need a smaller unit for as many digits.
   Whatever the outcome, x and fvec return the best point found and f there; but x lies a little beside it if the caller
   stops while differences are taken.
     XE_TOO_MANY_FUNC_EVAL  200 (n + 1) evaluations are not enough, or 100 (n + 1) with the caller's Jacobian
     XE_XTOL_TOO_SMALL      xtol asks for more than can be reached
     XE_NO_IMPROVEMENT      no progress: f may have no zero near x; try another start. Also where x or f(x) is not
                            finite to begin with, and at some multiple zeros or where unknowns are 0, with an f(x)
                            next to nothing. Call again from x as long as fvec falls
   Variables and equations may have any unit: where the search gets stuck, it starts once more with sizes taken from the
   terms of the equations at the starting point; where half of the evaluations lead to no solution, it may go on with
   the sizes that the terms have by then. For concentrations over many powers of ten take their logarithms as the
   unknowns, which also keeps them positive. From unknowns far off 0, such as map coordinates, subtract an offset, or a
   near miss may pass for a solution. Where f has no value, return a NaN: then a shorter step is tried. Without a
   Jacobian it is approximated by differences; an unknown that doesn't show in f may then be tried at any size. */
XEL_API void c05nbc(Integer n, double x[], double fvec[], Xel_Equations fcn, double xtol, XelError* fail);
XEL_API void c05tbc(Integer n, double x[], double fvec[], Xel_EquationsWithComm fcn, double xtol, Xel_Comm* comm,
                    XelError* fail);
/* fjac, n by n with tdfjac >= n, returns the orthogonal factor of the last Jacobian; where the search took such sizes,
   of one whose rows are divided by them. Begin where all slopes are finite: from an infinite one, as sqrt(x) has at 0,
   only c05nbc and c05tbc may lead on. */
XEL_API void c05pbc(Integer n, double x[], double fvec[], double fjac[], Integer tdfjac, Xel_EquationsJacobian fcn,
                    double xtol, XelError* fail);
XEL_API void c05ubc(Integer n, double x[], double fvec[], double fjac[], Integer tdfjac,
                    Xel_EquationsJacobianWithComm fcn, double xtol, Xel_Comm* comm, XelError* fail);

/* Check that the Jacobian of fcn belongs to its f, by the changes of each f_i along two directions at x:
   XE_DERIV_ERRORS if not. fvec and fjac return f and the Jacobian at x. */
XEL_API void c05zbc(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac,
                    Xel_EquationsJacobian fcn, XelError* fail);
XEL_API void c05zcc(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac,
                    Xel_EquationsJacobianWithComm fcn, Xel_Comm* comm, XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
