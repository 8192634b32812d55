/* The workers under the solvers of differential equations. They check nothing and report nothing. */
#ifndef XEL_INTERNAL_D02_H
#define XEL_INTERNAL_D02_H

#include "xel/d02.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Runge-Kutta: the call sequence ----

   Each function of the suite has a number in the record for how its last call ended: -1 not called since the setup, 0
   well, 1 by an error that ends the problem, 2 to 6 as the integrators have it, 8 memory released; -2 an interpolant of
   the last step but one, or an assessment that was read after the integration had failed. */

/* Ask for the number of a function, "d02pvc", or set it (ask FALSE). While any is 1, the answer is 1. */
XEL_API void d02pdm(Boolean ask, const char* name, Integer* state, Xel_RK_State* rkstate);
/* Sets it, and returns 0 for a negative one in state and out. */
XEL_API void d02pdp(Integer* state, const char* name, Integer* out, Xel_RK_State* rkstate);

/* ---- Runge-Kutta: steps ----

   neq, where a record is given as well, is that of the record. */

/* The machine precision and the smallest number; all machine constants; a pair of formulas (method_no 1 to 3), the
   columns that its stages take, and whether they must survive the step. */
XEL_API void d02pvx(double* eps, double* safe_min);
XEL_API void d02pvy(Xel_RK_Machine* machine);
XEL_API void d02pvz(Integer method_no, Integer* ncol, Boolean* keep_stages, Xel_RK_Pair* pair,
                    Xel_RK_Constants* constants, const Xel_RK_Machine* machine);

/* Tries a step of h_trial from t, where the solution is y and its derivative yp. y_new returns the new solution, est
   its local error and err the size of that in terms of wt, unless it is seen to exceed tol before. stages holds the
   slopes. main: the weights wt follow the solution, from thres upwards; and while init_phase is TRUE, h_trial may be
   shortened, down to h_low. */
XEL_API void d02pdz(Xel_ODE_System fcn, Integer neq, double t, const double y[], const double yp[], double stages[],
                    double tol, double* h_trial, double wt[], double y_new[], double est[], double* err, Boolean main,
                    double h_low, const double thres[], Boolean* init_phase, Xel_RK_State* rkstate, Xel_Comm* comm);
/* The early estimate of the error that Xel_RK_4_5 has; y_new is the argument of the seventh stage. */
XEL_API void d02pdx(Integer neq, const double y[], const double yp[], double h, const double y_new[],
                    const double stages[], const double thres[], double* err, Boolean main, const double wt[],
                    const Xel_RK_Pair* pair);
/* Shortens a first step (cut) whose slopes change too much up to the stage at t_s. */
XEL_API void d02pdy(double t, const double y[], const double yp[], double t_s, const double y_s[], const double yp_s[],
                    double* h_trial, double wt[], Boolean* cut, Xel_RK_State* rkstate);

/* Forms the interpolant's coefficients p for the first nwant components of the last step, and evaluates it. tenth keeps
   the slopes of a stage between calls for the same step. */
XEL_API void d02pxy(Xel_ODE_System fcn, Integer neq, Integer nwant, const double y[], const double yp[],
                    const double yold[], const double ypold[], double stages[], Boolean new_step, double tenth[],
                    double scratch[], double p[], const Xel_RK_Problem* problem, Xel_RK_Progress* progress,
                    const Xel_RK_Pair* pair, Xel_Comm* comm);
XEL_API void d02pxz(const double y[], const double yp[], double p[], double twant, Xel_SolDeriv reqest, Integer nwant,
                    double yint[], double ypint[], const Xel_RK_Progress* progress, const Xel_RK_Pair* pair);

/* Follows the last step, which ended in y, with the more accurate second integration (zy, zyp, ...), and adds the
   squared differences to zerr. severity becomes 6 if the true error can't be told, else it stays. */
XEL_API void d02pdw(Xel_ODE_System fcn, Integer neq, const double y[], double tol, const double wt[], double zy[],
                    double zyp[], double zerr[], double zynew[], double zest[], double zstages[], Integer* severity,
                    Xel_RK_State* rkstate, Xel_Comm* comm);

/* ---- Runge-Kutta: stiffness ---- */

/* After many failures (n_fail_recent, which it clears), at every 40th step: severity becomes 4, and message what
   XE_RK_STIFF says, if the problem is stiff and the rest of the range would take more evaluations than budget. work is
   the record's. */
XEL_API void d02pdv(Integer neq, Xel_ODE_System fcn, double h_avg, Integer* n_fail_recent, Integer budget,
                    double work[], Integer* severity, Xel_RK_State* rkstate, Xel_Comm* comm, char message[512]);
/* Looks at h_avg times the Jacobian at (t, y), where f is fy, by a power iteration from u0. */
XEL_API void d02pdu(Integer neq, Xel_ODE_System fcn, double t, const double y[], double h, double h_avg, double tend,
                    Integer budget, const double wt[], const double fy[], double u0[], Boolean* unsure, Boolean* stiff,
                    double u1[], double u2[], double u3[], double scratch[], Xel_RK_State* rkstate, Xel_Comm* comm);
/* z := the product of that matrix and v, whose squared norm is uu; zz: that of z. scale / sqrt(uu) is the step of the
   difference. */
XEL_API void d02pdt(Integer neq, const double v[], double h_avg, double t, const double y[], Xel_ODE_System fcn,
                    const double fy[], const double wt[], double scale, double uu, double z[], double* zz,
                    double scratch[], const Xel_RK_Problem* problem, Xel_RK_Progress* progress, Xel_Comm* comm);
/* The inner product of u and v, both divided by wt. */
XEL_API double d02pdq(const double u[], const double v[], const double wt[], Integer neq);
/* found: two successive vectors with the inner products a (the newer), b and c (the older) are parallel, and their
   quotient r_old, which it updates, has settled. Then z1 is that eigenvalue, real part first; rho its size. */
XEL_API void d02pdr(double a, double b, double c, double* r_old, double* rho, double z1[2], double z2[2],
                    Boolean* found);
/* The roots of z^2 + alpha z + beta. */
XEL_API void d02pds(double alpha, double beta, double z1[2], double z2[2]);

/* ---- Adams: steps ----

   The engine integrates without calling f or the event functions. Call it with irevcm = 0 and do what irevcm asks until
   it is 0 again:

       1, 2     f(tx, y) into ypout
       3        f(tx, yy) into column 6 of phi (n elements each, from 1 on)
       4, 5     f(tx, column 4) into column 5
       6        f(tx, p) into yp
       7        f(tx, yy) into yp
       9, 10    all event functions at tx, with y and ypout, into g_left
       11, 12   event function number kg there into gval

   All other arguments stay as they are in between. */

/* Integrates from t to tout, or to an event. The vectors and arrays are those that d02.h's record keeps. iflag: 1 after
   a step; 2, 3 at tout; 4 to 6 at an event; -1 too many steps; -2 too much accuracy asked for; -3 a weight vanished; -4
   stiff; -8 an event function has a pole. step_state->start_code: 0 begins, -1 begins again at t, 1 goes on. */
XEL_API void d02qfx(Integer* irevcm, double* tx, Integer* kg, double gval, Integer neqf, double* t, double y[],
                    double tout, const double rtol[], const double atol[], Integer* iflag, double ypout[], double yp[],
                    double yy[], double wt[], double p[], double phi[], double g_left[], double g_right[],
                    double hist_t[], double hist_g[], double g_last[], double t_left[], double cand_left[],
                    double cand_right[], double t_last_root[], double root_gap[], double tcrit, double* hnext,
                    double* tolfac, double* tcurr, double hmax, Integer max_step, Integer* nsucc, Integer* nfail,
                    Integer hist_next[], Integer g_state[], Integer cand_fn[], Integer hist_state[],
                    Integer* root_index, Integer* root_kind, Integer neqg, Integer* zero_wt_index, Xel_Adams_State* opt,
                    Xel_Adams_Step* step_state, Xel_Adams_Events* root_info);

/* One step of size h from x, where the solution is y and its derivative yp; eps is the tolerance in units of wt. The
   step is complete when irevcm returns as 0, unless crash is TRUE: then h or eps was too small, and has grown. start
   TRUE begins an integration; the other arguments up to g_interp are the method's own. four_eps is not read. */
XEL_API void d02qfq(Integer* irevcm, double* tx, Integer neqf, double y[], double* x, double* h, double* eps,
                    double wt[], Boolean* start, double* hold, Integer* k, Integer* k_last, Boolean* crash,
                    double phi[], double p[], double yp[], double psi[12], double alpha[12], double beta[12],
                    double sigma[13], double v[12], double w[12], double gcoef[13], Boolean* start_phase,
                    Integer* n_same, Boolean* plain_sum, Integer* n_attempts, double two_eps, double four_eps,
                    double* xold, Integer* k_coef, Integer* v_count, Integer v_pending[10], Integer* gi_count,
                    double g_interp[11], Integer* nsucc, Integer* nfail, Xel_Adams_State* state);

/* The size h of a first step from tx towards b, for a method of order morder. It asks for f(tx, y) in sf (irevcm 3) and
   f(tx, pv) in yp (4 and 5). least: the machine precision; big: what stands for infinity. */
XEL_API void d02qfp(Integer* irevcm, Integer neq, double* tx, double b, const double y[], const double yprime[],
                    const double etol[], Integer morder, double least, double big, double spy[], double pv[],
                    double yp[], double sf[], double* h, Xel_Adams_State* state);
/* The largest |v[i]|. */
XEL_API double d02qfn(const double v[], Integer n);

/* The solution and its derivative at a point inside the last step: from the method's numbers one by one, for all
   components, and for the first nwant. */
XEL_API void d02qfr(double x, const double y[], double xout, double yout[], double ypout[], Integer nwant, Integer neqf,
                    Integer k_last, const double phi[], Integer v_count, const Integer v_pending[], Integer gi_count,
                    const double g_interp[], const double alpha[], const double g_prev[], const double w_prev[],
                    double t_prev, const double y_start[]);
XEL_API void d02qfs(double xout, double yout[], double ypout[], Integer n, double x, const double y[],
                    const double y_start[], const double phi[], const Xel_Adams_Step* step_state);
XEL_API void d02qzz(double twant, double ywant[], double ypwant[], Integer nwant, Integer neqf, double x,
                    const double y[], const double y_start[], const double phi[], const Xel_Adams_Step* step_state);

/* ---- Adams: events ---- */

/* A zero between b and c, with or without opposite signs there. Start with iflag = 0; while it returns -1, put the
   value at c into fc and call again. Then: 1 a change of sign; 2 exactly 0; 3 touching zero; 4 none; 5 a singularity; 6
   given up after 500 values. re |c| + ae: the tolerance. */
XEL_API void d02qft(double* b, double* fb, double* c, double* fc, double re, double ae, Integer* iflag,
                    Xel_Adams_Zero* zs);

/* Begins the search for events at t, with all values in g_left. */
XEL_API void d02qfw(Integer neqg, Integer* root_index, Integer* root_kind, double t_left[], double g_left[],
                    double t_last_root[], double root_gap[], double g_last[], Integer hist_state[], Integer g_state[],
                    double t, Xel_Adams_Events* info);
/* Looks for events at the very end t of an integration; irevcm 12 asks for the value of function k. */
XEL_API void d02qfu(Integer* irevcm, Integer* k, double gval, Integer neqg, Integer* root_index, Integer* root_kind,
                    double g_left[], double t_last_root[], double root_gap[], double g_last[], Integer g_state[],
                    double t, Xel_Adams_State* opt, Xel_Adams_Events* info);

/* Looks for the first event between t and the end x of the last step, or tout. irevcm 11 asks for function kg at tg, 10
   for all of them; the solution there is in y and yp. interp is d02qfs or its like. */
typedef void (*Xel_Adams_Interpolant)(double xout, double yout[], double ypout[], Integer n, double x, const double y[],
                                      const double y_start[], const double phi[], const Xel_Adams_Step* step_state);
XEL_API void d02qfv(Integer* irevcm, double* tg, Integer* kg, double gval, Integer neqf, double* t, double y[],
                    double yp[], double tout, double x, const double yy[], const double p[], const double phi[],
                    Xel_Adams_Interpolant interp, Integer neqg, double g_left[], double g_right[], double g_last[],
                    double hist_t[], double hist_g[], double t_left[], double cand_left[], double cand_right[],
                    double t_last_root[], double root_gap[], Integer cand_fn[], Integer hist_next[], Integer g_state[],
                    Integer hist_state[], Integer* root_index, Integer* root_kind, Integer* zf_flag,
                    Xel_Adams_State* opt, const Xel_Adams_Step* interp_data, Xel_Adams_Events* info);
/* The part of it that looks for close pairs of events, for functions whose samples are there. While pending is TRUE it
   wants gval, the value of function kg at tg, and keeps what it knows in dvals, flags and ivals (21, 9 and 21
   elements). At first ivals[0] is 0, and dvals[0] the point up to which it looks; that becomes the place of a change of
   sign. */
XEL_API void d02qfg(Boolean* pending, Integer* irevcm, double* tg, Integer* kg, double gval, Integer neqf, double* t,
                    double y[], double ypout[], double tcurr, const double yy[], const double p[], const double phi[],
                    Xel_Adams_Interpolant interp, Integer neqg, double g_left[], double g_right[], double hist_t[],
                    double hist_g[], double t_left[], double cand_left[], double cand_right[], double t_last_root[],
                    double root_gap[], Integer cand_fn[], Integer hist_next[], Integer g_state[], Integer hist_state[],
                    Integer* root_index, Integer* root_kind, const Xel_Adams_Step* step_state,
                    Xel_Adams_Events* root_info, Xel_Adams_Zero* root_zero, double dvals[], Boolean flags[],
                    Integer ivals[]);

/* ---- Backward differentiation: the engine ----

   Integrates y' = f(t, y) without calling f itself. Set up rwk by d02nvc and d02nsc, then call d02nmc with irevcm = 0,
   and do what irevcm asks until it is 0 again:

       1, 3   f(rwk[18], y) into the third vector behind the settings in rwk (from 50 + 2 neqmax on)
       4      f(rwk[18], y) into the second one (from 50 + neqmax on)
       8      the matrix I - h l0 J into pmat, column after column: h = rwk[15], l0 = rwk[19], J the Jacobian at
              rwk[18], y
       9      a step is done (iact 1) or has failed (-1): look at the solution; leave iact, or change it as told below

   All other arguments stay as they are in between. rwk[7] = 2 asks for a next step of size rwk[8]; it becomes 1. Count
   t from the start: no step is shorter than a rounding error of t. */

typedef struct Xel_Stiff_State {
    char tag[8];     /* "D02NMX" once there is a problem */
    Integer pending; /* the request that waits for its answer */

    Integer norm, method, qmax; /* the kind of norm, the method, the highest order */
    Boolean functional, alt_test;
    double constants[6];

    double tcur, told;          /* where the step in progress ends, and where it began */
    double h, hu, hmin, hmax;   /* the size of this step and of the last one, and their limits */
    double first_bound;         /* of the first step */
    double l0, hl_formed;       /* the coefficient in I - h l0 J; h l0 when that matrix was formed */
    double kappa, rho_max;      /* h l0 over hl_formed, 0 without a matrix; the most growth of h */
    double rate, dprev, y_size; /* of Newton's method */
    double rounding;            /* in its corrections */
    double scale, delta;        /* of the differences */
    double tolsf;               /* what the tolerances are to be multiplied by, if they are too small */

    Integer order, order_last, nwait;                /* this order, the last one; steps until the order may change */
    Integer iteration, nfi, efail, restarts, column; /* iterations, failed ones, failed error tests */
    Integer nmat;                                    /* the step at which the matrix was formed */
    Integer n_steps, n_call_steps, n_residuals, n_jacobians, n_solves, n_at_limit;
    Integer step_result;
    Boolean aims_at_tcrit, enlarging, new_matrix, is_singular, tested_again;
    Boolean has_amounts;    /* none is negative at the start, or about to be */
    Boolean is_beyond_fold; /* I - h l0 J has a negative determinant */

    double longest, place; /* the longest step so far, and from where t has to move on by several of them */
    Integer trouble;       /* failures since then, less steps */
} Xel_Stiff_State;

/* The method's settings. method: 'F' functional iteration, else 'N' or 'D' Newton's method; norm: 'M' root of the mean
   square, 'A' or 'D' largest; ny2dim > qmax, the columns of yhist. A constant of 0 stands for its default, which it
   returns. ierr: 1 for a setting that can't be used. d02nvz takes a number: 1 and 2 Adams methods and backward
   differentiation by Newton's method, 10 and 20 by functional iteration. */
XEL_API void d02nvc(Integer neq, Integer ny2dim, Integer qmax, const char* method, Boolean alt_test, double consts[6],
                    double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
                    double rwk[], Integer* ierr);
XEL_API void d02nvz(Integer neq, Integer ny2dim, Integer qmax, Integer* method, Boolean alt_test, double consts[6],
                    double tcrit, double hmin, double hmax, double h0, Integer mxstep, Integer mxhnil, const char* norm,
                    double rwk[], Integer* ierr);
/* The matrix's settings. jacopt: 'A' the caller fills it (request 8), 'N' or 'D' differences do; nwkjac: its length, at
   least neqmax (neqmax + 1). */
XEL_API void d02nsc(Integer neq, Integer neqmax, const char* jacopt, Integer nwkjac, double rwk[], Integer* ierr);

/* itol: 1 rtol and a_tol are numbers; 2 a_tol is a vector; 3 rtol is; 4 both are.
   itask: 1 to tout; 2 one step; 3 to the first step beyond tout; 4 and 5 like 1 and 2, but never beyond tcrit.
   iact after a step: 1 go on; 2 begin afresh from here; 3, 4 go on with the limits in rwk[16] and rwk[17], 3 also with
   the step in rwk[15]; -2 stop.
   ierr at the end: 0, 13 success; 1 illegal arguments; 2 too many steps; 3, 14 too much accuracy asked for; 4, 5, 9 the
   error tests, the iteration or its matrix failed; 6 a weight vanished; 7, 11 the caller refused f (ires 3 and 2);
   12 stopped.
   istat: steps, values of f, matrices, last and next order, solutions of equations at 1 to 6; after a failure, the
   component with the largest error at 8. */
XEL_API void d02nmc(Integer neq, Integer neqmax, double* t, double tout, double y[], double yprime[], double rwk[],
                    const double rtol[], const double a_tol[], Integer itol, Integer istat[], double yhist[],
                    Integer ny2dim, double pmat[], Integer nwkjac, Integer ipvt[], Integer njcpvt, Integer* iact,
                    Integer* inewt, Integer* ires, Integer* irevcm, Integer itask, Integer itrc, Integer* ierr,
                    Xel_Stiff_State* state);

/* ---- Its pieces ---- */

/* The coefficients for all orders of a method, 1 Adams or 2 backward differentiation. */
XEL_API void d02nmw(Integer method, double k[12][13], double t[12][3]);

/* Solves with the factors in pmat; each row i of a is multiplied by (1 - v[i]) / (h l0) + v[i]. */
XEL_API void d02nmq(const double pmat[], Integer ipvt[], double b[], Integer neq, Integer* info,
                    Xel_Stiff_State* state);
XEL_API void d02nmt(double a[], Integer lda, Integer n, const double v[], double h, double l0);

/* w := the reciprocal error weights for y. flag: 1, or -i when weight i vanishes. */
XEL_API void d02nnx(Integer neq, Integer itol, const double rtol[], const double a_tol[], const double y[], double w[],
                    Integer* flag, Xel_Stiff_State* state);
/* The norm of v * w. flag: 1 when it was cut to stay in range. */
XEL_API double d02zac(Integer n, const double v[], const double w[], Integer* flag, Xel_Stiff_State* state);
/* A first step, if h0 is 0. */
XEL_API void d02nnw(Integer neq, double t, double tout, double* h0, const double y[], const double yprime[],
                    const double w[], const double rtol[], const double a_tol[], Integer itol, Xel_Stiff_State* state);

/* The derivative of order k at t from the history: of the polynomial itself (d02xjy, d02xjz), or of one that meets that
   of the step before without a corner (d02xkz), for which a is the second vector behind the settings in rwk. flag: 0;
   -1 k is out of range; -2 t lies outside the last step, unless flag was 1 before; -3 there was no step. */
XEL_API void d02xjy(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq,
                    double h, double tcur, double hu, Integer q, double kind, Xel_Stiff_State* state);
XEL_API void d02xjz(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq,
                    double h, double tcur, double hu, Integer q, Xel_Stiff_State* state);
XEL_API void d02xkz(double t, Integer k, const double yhist[], Integer ld, double yout[], Integer* flag, Integer neq,
                    const double a[], double h, double tcur, double hu, Integer q, Xel_Stiff_State* state);
/* The solution at t. status: 0; 1 bad sizes, or no step; 2 a step of 0; 3 t lies beyond tcur. */
XEL_API void d02xkc(double t, double yout[], Integer neq, const double yhist[], Integer ld, Integer ncol,
                    const double a[], Integer neqa, double tcur, Integer q, double hu, double h, Integer* status,
                    Xel_Stiff_State* state);

/* ---- Boundary values ---- */

/* The weights w of a formula on the k points x[i-j], x[i-j+1], ...: with d = (x - xbar) / (x[i] - x[i-1]), the sum of
   w d^s is c[s], s = 0 .. k-1. d returns these; spare is not used. */
XEL_API void d02raw(const Integer* i, const Integer* k, const Integer* j, double w[], const double c[],
                    const double x[], Integer spare, double xbar, double d[]);
/* Applies such a formula on k1 k2 + k3 points at the midpoint of each interval of the mesh x[0..intervals], to vectors
   of n elements, y at the points and ymid at the midpoints. The first k3 elements of c become 0. d, w: as many elements
   as points. ifail: 1 when there are too few points, else 0. */
XEL_API void d02rax(Integer k1, Integer k2, Integer k3, Integer intervals, Integer n, double c[], const double x[],
                    Integer spare8, const double y[], double ymid[], Integer spare11, double d[], double w[],
                    Integer* ifail);
/* info: the first row, from 1 on, of the n x 2n matrix (c, d) that depends on the others, or 0; negative when it does
   but for rounding errors. No row is zero. cs, ds and mark: work space of n x n, n x n and n elements. */
XEL_API void d02gbz(const double c[], const double d[], Integer n, double cs[], double ds[], Integer* info,
                    double mark[]);

#ifdef __cplusplus
}
#endif

#endif
