/* Ordinary differential equations y' = f(t, y).

   f is evaluated at the ends of the range, too. Where a term has no value there, such as 2 y'/x at the centre of a
   sphere, return the limit of f, which for y'' = g - 2 y'/x is g/3, or begin a little beside it. */
#ifndef XEL_D02_H
#define XEL_D02_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Initial values: which solver? ----

   One call, from a given state to the end of a range:   d02cjc (Adams), or d02ejc (BDF) where the problem is stiff
   f is cheap; results at many points or step by step:   d02pvc and its suite (Runge-Kutta)
   f is costly, or events decide where to stop:          d02qwc and its suite (Adams)

   A problem is stiff when some of its components die out much faster than the solution of interest changes. The
   other solvers then take far more steps than accuracy alone would need; two of them notice (XE_RK_STIFF,
   XE_STIFF_PROBLEM).

   In all of them integration may run either way, but its end has to differ from its start: a loop over points of output
   begins beyond the start. Sums of decimals miss the end: count the points, t = i < n ? t0 + i * h : tend, so that the
   end itself comes last. The caller's functions receive the record comm untouched (it may be NULL).

   A step may pass over what f does for a shorter time, such as an infusion, or an hour of rain from a table, and from a
   state of rest over what begins later, such as a lamp that is switched on at night. End a call at each time at which f
   switches, and let a flag of yours, not t, decide which side holds. Where y decides when, let d02qfc find it, with
   close_roots. d02pcc and d02qfc need a new setup there, or the change has no effect. A first step of whole days may
   take a daily load for a constant one: keep it to some hours by hinit of d02pvc or hmax of d02qwc. Where f follows a
   swing, such as the mains behind a diode or the sun, end a call at each quarter of it, or its pulses may be stepped
   over, with success.

   Where y comes to rest at the end of what f has values for, a run may stop there with a failure, or take days. So let
   f go on beyond it: for the root of a d that comes to 0, as the level of a tank or the difference of two does, write
   d / sqrt(|d| + 1e-4), in units in which d is about 1; for y log y return 0 where y <= 0.

   Of what falls by many powers of ten and grows again, as prey does, integrate the logarithm, or it may come out wrong
   or take days. With d02pcc a thres below its least value will do instead, with d02qfc an atol below rtol times that.

   Count t from the start of the run, not from 1970 or as a year such as 2026.3: numbers lie so far apart there that
   d02pcc and d02qfc may fail where f jumps (XE_RK_PDC_STEP, XE_ODE_TOL). d02ejc passes jumps at any t, and so does
   d02cjc unless large amounts jump. But f, which sees t rounded, changes by small stairs: with tol below 1e-7 they may
   take very long, and a pole that f has at some t may pass unseen. */

/* yp := f(t, y), for neq equations. */
typedef void (*Xel_ODE_System)(Integer neq, double t, const double y[], double yp[], Xel_Comm* comm);

/* ---- One call ---- */

/* Receives the solution y at *xsol and sets *xsol to the next point at which it is wanted. The first call comes with
   the initial values. A point beyond the range ends the output. One that misses the end by less than a millionth of the
   way from the point before counts as the end, after which none is wanted. */
typedef void (*Xel_ODE_Output)(Integer neq, double* xsol, const double y[], Xel_Comm* comm);
/* The integration ends where this function changes its sign; output isn't called there, except by d02ejc where a
   point of output falls exactly on the zero. Two zeros within a step are only found by d02qfc with close_roots. */
typedef double (*Xel_ODE_Stop)(Integer neq, double x, const double y[], Xel_Comm* comm);
/* The derivative of f_i by y_j in pw[i * neq + j]. */
typedef void (*Xel_ODE_Jacobian)(Integer neq, double x, const double y[], double pw[], Xel_Comm* comm);

/* Integrate from x to xend, or to the first zero of g on the way; x and y return where they arrived and the solution
   there. tol > 0 bounds the error of each step, relative to y (err_c Xel_Relative), as it is (Xel_Absolute), or
   relative to the larger of |y| and 1 or so (Xel_Mixed). With Xel_Relative y may have any unit, but errors below 1e-8
   (or tol, if that is less) times the largest |y| at the start (1 if that is 0 or above 1) pass as small: scale
   components that are much smaller than the others, if only at first. An epidemic comes out right in people, and wrong
   in shares of the population. output and g may be NULL. End a call wherever f switches (above): what it does for a
   short time may pass unseen, whatever the points of output. A zero of g at the start counts, too: to go on from one,
   make a short call without g first, or take d02qfc. Each call begins with short steps, some 20 evaluations of f at
   least: for the solution at many points take output, not many calls.
     XE_TOL_TOO_SMALL, XE_TOL_PROGRESS     the accuracy is out of reach from the start, or from x on; also where f
                                           is not finite
     XE_NO_SIGN_CHANGE                     g has no zero in the range; y is the solution at xend
     XE_INTERNAL_ERROR                     g changes its sign by way of infinity
     XE_XSOL_NOT_RESET, XE_XSOL_SET_WRONG,
     XE_XSOL_INCONSIST                     output left xsol where it was, or moved it backwards */

/* Adams methods: for smooth problems that are not stiff. The number of steps has no limit: a stiff problem, or an f
   that jumps to and fro, may take days. Try d02ejc then. To stop a run, let fcn return NaN from then on. */
XEL_API void d02cjc(Integer neq, Xel_ODE_System fcn, double* x, double y[], double xend, double tol,
                    Xel_ErrorControl err_c, Xel_ODE_Output output, Xel_ODE_Stop g, Xel_Comm* comm, XelError* fail);
/* Backward differentiation: for stiff problems. The number of steps has no limit here either. Without jac (NULL) the
   Jacobian is approximated by differences, which takes neq evaluations each time; with 30 equations and more one often
   serves for long. With Xel_Absolute or Xel_Mixed, tol must lie well below the smallest component that matters, or its
   errors may lead the solution anywhere; for concentrations take Xel_Relative. Where y is held at a point at which f
   jumps, as by a thermostat, the steps lead nowhere, and it ends with XE_TOL_PROGRESS, as it does where the solution
   ends; with tol above 1e-3 a step may in rare cases pass over such an end. What bounces before it comes to rest needs
   tol <= 1e-4, or it may bounce on. The matrices are full: 2,000 equations take seconds, twice as many up to eight
   times that. */
XEL_API void d02ejc(Integer neq, Xel_ODE_System fcn, Xel_ODE_Jacobian jac, double* x, double y[], double xend,
                    double tol, Xel_ErrorControl err_c, Xel_ODE_Output output, Xel_ODE_Stop g, Xel_Comm* comm,
                    XelError* fail);

/* ---- Runge-Kutta methods ----

       d02pvc(neq, tstart, yinit, tend, tol, thres, Xel_RK_4_5, Xel_RK_range, Xel_ErrorAssess_off, 0.0, &state, &fail);
       for each point of output t:
           do d02pcc(neq, f, t, &tgot, y, yp, ymax, &state, comm, &fail);
           while (fail.code == XW_RK_TOO_MANY);
       d02ppc(&state);

   In a fit, leave the inner loop after some 10 rounds and return NaN: with parameters that give f a pole it may go on
   for hours. Where y or f changes between calls, as by a dose, begin anew with d02pvc: yout is only returned.

   The record belongs to the caller, who may read between calls

       stat_evals      evaluations of f so far
       stat_cost       evaluations that one step takes
       stat_fail_frac  the fraction of steps that had to be repeated
       stat_steps      successful steps
       stat_h_next     the size of the next step

   A call out of order is refused. A refusal, or any other fault of a call, ends the problem: nothing but a new setup is
   accepted then (XE_PREV_CALL). */
typedef struct Xel_RK_State Xel_RK_State;

/* Sets up the integration of y' = f(t, y), y(tstart) = yinit, towards tend. Release a record in use first (d02ppc).
     tol      bounds the error of each step, relative to the larger of |y[i]| and thres[i] >= 1.5e-154; at most 0.01
     method   Xel_RK_2_3 for rough results or an f that is not smooth, Xel_RK_4_5 for most problems, Xel_RK_7_8 for
              high accuracy at few points
     task     Xel_RK_range: d02pcc goes from one point of output to the next
              Xel_RK_onestep: d02pdc takes single steps
     errass   Xel_ErrorAssess_on estimates the true error as well (d02pzc), at three times the cost (Xel_RK_2_3: four)
     hinit    the size of the first step; 0 chooses it */
XEL_API void d02pvc(Integer neq, double tstart, const double yinit[], double tend, double tol, const double thres[],
                    Xel_RK_Method method, Xel_RK_Task task, Xel_ErrorAssess errass, double hinit, Xel_RK_State* rkstate,
                    XelError* fail);
#define xel_ode_ivp_rk_setup d02pvc

/* Integrates to twant, which lies beyond the last point of output and not beyond tend, not even by a rounding error.
   tgot returns the point reached, yout and ypout the solution and its derivative there, and yabsmax the largest |y[i]|
   met since the start, if it is left alone between calls. These come back before twant is reached; the first three
   allow to go on by another call:
     XW_RK_TOO_MANY       another 5000 evaluations are spent
     XE_RK_STIFF          the problem is stiff; the message says what the rest will cost
     XE_RK_PCC_METHOD     points of output too close for Xel_RK_7_8, which steps onto each
     XE_RK_PDC_STEP       the step would be too small: a singularity, or too much accuracy asked for
     XE_RK_PDC_GLOBAL_ERROR_S, XE_RK_PDC_GLOBAL_ERROR_T
                          the assessment of the true error failed, at the start or at tgot
     XE_INTERNAL_ERROR    f is not finite between the last steps, where twant lies */
XEL_API void d02pcc(Integer neq, Xel_ODE_System fcn, double twant, double* tgot, double yout[], double ypout[],
                    double yabsmax[], Xel_RK_State* rkstate, Xel_Comm* comm, XelError* fail);
#define xel_ode_ivp_rk_range d02pcc

/* Takes one step towards tend; tnow, yout and ypout return the point reached, the solution and its derivative. Fails
   like d02pcc; for too many stops at tend the code is XE_RK_PDC_POINTS. At tend, XE_RK_PDC_TEND. */
XEL_API void d02pdc(Integer neq, Xel_ODE_System fcn, double* tnow, double yout[], double ypout[], Xel_RK_State* rkstate,
                    Xel_Comm* comm, XelError* fail);
#define xel_ode_ivp_rk_onestep d02pdc

/* Moves tend, after a step of d02pdc. Points of output are found faster by interpolation. */
XEL_API void d02pwc(double tend_new, Xel_RK_State* rkstate, XelError* fail);
#define xel_ode_ivp_rk_reset_tend d02pwc

/* Finds the solution inside the last step of d02pdc: the first nwant components of the solution (reqest Xel_Sol), of
   its derivative (Xel_Der), or of both (Xel_SolDer) at twant, which should lie within that step. Not with Xel_RK_7_8.
   XE_INTERNAL_ERROR: f is not finite inside the step. */
XEL_API void d02pxc(Integer neq, double twant, Xel_SolDeriv reqest, Integer nwant, double yint[], double ypint[],
                    Xel_ODE_System fcn, Xel_RK_State* rkstate, Xel_Comm* comm, XelError* fail);
#define xel_ode_ivp_rk_interp d02pxc

/* The assessed true error, relative as tol is: rms_err[i] of each component, over all steps, and the largest of all,
   max_err, which occurred at t_max_err. */
XEL_API void d02pzc(Integer neq, double rms_err[], double* max_err, double* t_max_err, Xel_RK_State* rkstate,
                    XelError* fail);
#define xel_ode_ivp_rk_errass d02pzc

/* The five numbers that the record shows. */
XEL_API void d02pyc(Integer* evals, Integer* cost, double* fail_frac, Integer* steps, double* h_next,
                    Xel_RK_State* rkstate);

/* Frees what the record holds. */
XEL_API void d02ppc(Xel_RK_State* rkstate);
#define xel_ode_ivp_rk_free d02ppc

/* ---- Adams methods, with events ----

       Xel_ODE_State state = Xel_NewStart;
       d02qwc(&state, neqf, FALSE, &atol, &rtol, FALSE, FALSE, 0.0, 0.0, 0, neqg, &alter_g, FALSE, &opt, &fail);
       for each point of output tout:
           do {
               d02qfc(neqf, f, &t, y, tout, g, comm, &opt, &fail);
               if (opt.at_root) look at opt.root_index, also where t is tout;
                   after a change of y or f, such as a ball's speed turned round: d02qwc with state = Xel_ReStart,
                   or it has no effect
           } while (opt.at_root && t != tout);
       d02qyc(&opt);

   An event is a zero of one of neqg functions of the solution. Between calls the caller may read

       at_root          the last call ended at an event:
       root_index       its function, from 1 on
       root_kind        1 the function changed its sign; 2 it touched zero; 3 like 1, but hard to locate; 4 doubtful
       ev_state         for each function: 0, or why it counts as an event here: 1 or -1 it became positive or negative,
                        2 it is zero
       ev_values        the values of all functions
       ypout            the derivative of the solution at t
       tcurr            how far the integration has come; t may lie behind it
       hnext, hlast     the next and the last step
       order_next, order_last, nsucc, nfail   the orders of these steps; successful and repeated steps
       tolfac           see XE_ODE_TOL */
typedef struct Xel_Adams_State Xel_Adams_State;

/* The value of event function k, from 1 on, for the solution y and its derivative yp at t. It should pass through zero:
   where one stays at zero, the event is told up to a step late. A zero at a new start is an event there; after
   Xel_ReStart the one just met isn't. */
typedef double (*Xel_ODE_Event)(Integer neqf, double t, const double y[], const double yp[], Integer k, Xel_Comm* comm);

/* Starts an integration (state Xel_NewStart), or changes the settings of one: Xel_ReStart after a discontinuity of f or
   a change of y, else Xel_Continue, which state holds after each success. Release a record in use before a new start
   (d02qyc).
     vectol       FALSE: atol and rtol have one element, for all components; TRUE: one for each
     atol, rtol   the error of a step in component i stays below rtol[i] |y[i]| + atol[i] or so
     single_step  d02qfc returns after each step
     crit, tcrit  crit TRUE: f must not be evaluated beyond tcrit, which must be a number then. Else it is evaluated
                  beyond tout, too, where a table may have ended
     hmax         the largest step, or 0
     max_step     the most steps in one go; below 1: 1000
     neqg         the number of event functions
     alter_g      TRUE announces other event functions, or another number of them. With Xel_Continue the event just met
                  is told again if its function is exactly 0 there
     close_roots  look for two events of a function within one step, however long, and for places where one only touches
                  zero. Where one swings by itself, as with the mains voltage or the day's temperature in it, set hmax
                  to half its period as well, or events may be missed */
XEL_API void d02qwc(Xel_ODE_State* state, Integer neqf, Boolean vectol, const double atol[], const double rtol[],
                    Boolean single_step, Boolean crit, double tcrit, double hmax, Integer max_step, Integer neqg,
                    Boolean* alter_g, Boolean close_roots, Xel_Adams_State* opt, XelError* fail);
#define xel_ode_ivp_adams_setup d02qwc

/* Integrates from t to tout, or to the first event on the way; t and y return where it arrived and the solution there.
   g may be NULL when there are no event functions. After an exception from fcn or g, set t and y to what they were
   before the call, and go on by d02qwc (Xel_ReStart).
     XE_MAX_STEP, XE_STIFF_PROBLEM   max_step steps were not enough, the latter: because the problem is stiff; go on
                                     by d02qwc (Xel_Continue) and another call, which alone would begin at order 1
     XE_ODE_TOL                      the accuracy is out of reach: multiply rtol and atol by opt.tolfac, and by some
                                     more where it shouldn't recur soon, pass them to d02qwc (Xel_Continue), and go on
     XE_WEIGHT_ZERO                  a component with atol 0 became 0: fail.errnum, from 0 on
     XE_SINGULAR_POINT               an event function changes its sign by way of infinity, just before t; call again to
                                     go on */
XEL_API void d02qfc(Integer neqf, Xel_ODE_System fcn, double* t, double y[], double tout, Xel_ODE_Event g,
                    Xel_Comm* comm, Xel_Adams_State* opt, XelError* fail);
#define xel_ode_ivp_adams_roots d02qfc

/* The first nwant components of the solution and of its derivative at twant, which should lie within the last step; if
   not, they come with the warning XW_EXTRAPOLATION. */
XEL_API void d02qzc(Integer neqf, double twant, Integer nwant, double ywant[], double ypwant[], Xel_Adams_State* opt,
                    XelError* fail);

/* Frees what the record holds. */
XEL_API void d02qyc(Xel_Adams_State* opt);

/* ---- Boundary values: y' = f(x, y) from a to b > a, with neq conditions at the two ends ----

   Values known at the ends:                         d02gac
   Linear equations, and linear conditions:          d02gbc
   Anything else, or where d02gac doesn't converge:  d02rac

   All three use finite differences with deferred corrections, on a mesh that gathers where the solution turns.

     tol        bounds the error of every component at the points of the mesh, as it is estimated. It is one number for
                all: choose unknowns that are about equally large, L y' rather than y' for a length L
     mnp        room for the mesh, at least 32 points
     np, x, y   the mesh x[0..np-1], np >= 4 (or 0, but for d02rac), at first as the caller suggests it and then as it
                was needed; a sum of decimals may miss b, so set x[np-1] = b. Component i of the solution at point j is
                y[i * mnp + j]. A failure leaves the last approximation there, often at hundreds of points: set all
                three anew before another attempt
     XE_CONV_MESH       mnp points are not enough for the accuracy; also where there is no solution
     XE_CONV_ROUNDOFF   rounding errors prevent the accuracy; now and then also where there is no solution
     XE_CONV_MESH_INIT, XE_CONV_CONT   Newton's method does not converge, or the conditions contradict each other; in
                                       d02rac a better first approximation may help, or a way by easier problems
     XE_INTERNAL_ERROR  no derivatives by differences: next to some y that was tried the functions aren't finite

   Where eps y'' makes a thin layer, take eps y' for the second unknown, not y', which is huge in there. A layer of
   width 1e-5 then takes some 300 points.

   What happens in a small part of the range, such as a load on a sixth of a beam, needs a first mesh with points there,
   or it may pass unseen. Where the functions jump, as the conductivity of layers does, put two of them, 1e-8 of the
   range apart: errors then rarely exceed 10 tol; else they may be hundreds of times tol.

   Where y = 0 is a solution, too, as for a column that may buckle, begin with a rather too large approximation.

   Where f has a pole beside the solution, as y / (0.01 + y) has, d02gac and d02rac may step across it and return what
   is no solution, whatever the mesh. Write y / (0.01 + |y|), which has none. */

/* Some values are known and the others estimated: u[2 * i] is y_i(a) and u[2 * i + 1] is y_i(b); where v has 0 in the
   same place the value is known. There must be neq >= 2 known ones, some at each end. np is 0 for a mesh of the
   solver's own. */
XEL_API void d02gac(Integer neq, Xel_ODE_System fcn, double a, double b, const double u[], const Integer v[],
                    Integer mnp, Integer* np, double x[], double y[], double tol, Xel_Comm* comm, XelError* fail);

/* values := a matrix, by rows, or a vector that depends on x. */
typedef void (*Xel_BVP_Coefficients)(Integer neq, double x, double values[], Xel_Comm* comm);

/* y' = F(x) y + G(x), C y(a) + D y(b) = gam, neq >= 2. fcnf gives F and fcng gives G, or is NULL for 0. c and d are
   stored by rows; conditions on y(a) alone are moved to the front, those on y(b) alone to the end: set all of c, d and
   gam before each call. np as for d02gac.
     XE_BOUND_COND_...   the conditions depend on each other, or leave one end out */
XEL_API void d02gbc(Integer neq, Xel_BVP_Coefficients fcnf, Xel_BVP_Coefficients fcng, double a, double b, double c[],
                    double d[], double gam[], Integer mnp, Integer* np, double x[], double y[], double tol,
                    Xel_Comm* comm, XelError* fail);

/* f := f(x, eps, y) or its derivatives: by y, d f_i / d y_j in f[i * neq + j], or by eps. */
typedef void (*Xel_BVP_System)(Integer neq, double x, double eps, const double y[], double f[], Xel_Comm* comm);
/* bc := the residuals of the conditions for ya = y(a) and yb = y(b), or their derivatives by eps. */
typedef void (*Xel_BVP_Conditions)(Integer neq, double eps, const double ya[], const double yb[], double bc[],
                                   Xel_Comm* comm);
/* aj, bj := the derivatives of the conditions by ya and by yb, stored by rows. */
typedef void (*Xel_BVP_EndJacobians)(Integer neq, double eps, const double ya[], const double yb[], double aj[],
                                     double bj[], Xel_Comm* comm);

/* The general problem, which is that for eps = 1. The first numbeg conditions are on y(a) alone, the next nummix join
   both ends, and the others are on y(b) alone.
     deleps           0, which is worth trying first, or the first step, below 1, of a way from an easy problem (eps =
                      0) to this one. The step grows while that is easy, and is shortened where Newton's method fails or
                      y would change by more than its size. Set it before each call: it returns the next step. Where the
                      way turns back, as when something ignites, a solution past the turn is looked for: there fcn and g
                      may be called with y too large by any factor
     init             Xel_DefInitMesh: x[0] and x[np-1] are the ends, and y starts from 0; Xel_UserInitMesh: x and y
                      hold a mesh and an approximation. An eigenvalue as a further unknown needs that, within 5 % of
                      its value: beside a y of 0 it has no effect. Of several solutions any may return: where a flow is
                      cut off at infinity, begin with curves that fade into their values there, as 1 - exp(-x) into 1
     errest           the estimated errors of the components
     jacobf, jacobg   the derivatives of fcn and g by y, or both NULL: differences take their place
     jaceps, jacgep   those by eps; needed when the others are given and deleps is not 0, else NULL
     XE_CONV_JACOBG        a condition has no derivative by what it is for
     XE_CONV_CONT_DEP      the problem does not depend on eps
     XE_CONV_CONT_DELEPS   the way does not lead on; mostly that is reported as XE_CONV_CONT */
XEL_API void d02rac(Integer neq, double* deleps, Xel_BVP_System fcn, Integer numbeg, Integer nummix,
                    Xel_BVP_Conditions g, Xel_InitMesh init, Integer mnp, Integer* np, double x[], double y[],
                    double tol, double errest[], Xel_BVP_System jacobf, Xel_BVP_EndJacobians jacobg,
                    Xel_BVP_System jaceps, Xel_BVP_Conditions jacgep, Xel_Comm* comm, XelError* fail);
#define xel_ode_bvp_fd_nonlin_gen d02rac

#ifdef __cplusplus
}
#endif

#include "xel/internal/d02_records.h" /* what the two records hold */

#endif
