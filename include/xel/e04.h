/* Optimisation: the options record of all solvers, option files, and what a solver reports while it runs. */
#ifndef XEL_E04_H
#define XEL_E04_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- What a print function is given ---- */

/* The derivative check of a nonlinear solver: which elements of the caller's derivatives are wrong or missing. */
typedef struct Xel_CheckSpec {
    Integer verify_grad;                     /* the check, a Xel_GradCheck */
    Integer obj_check_start, obj_check_stop; /* the variables checked one by one, from 1 */
    Integer con_check_start, con_check_stop;
    Integer code; /* 0, or XE_DERIV_ERRORS when large errors were found */
} Xel_CheckSpec;

typedef struct Xel_DirCheck { /* a derivative along one direction */
    Integer n_var;            /* variables that take part; 0: no such check was possible */
    double dir_deriv;         /* from the caller's gradient */
    double diff_approx;       /* by differences */
    Boolean ok;
    double max_err;  /* the largest relative error */
    Integer max_fun; /* in this residual, */
    Integer max_con; /* in this constraint; from 1 */
} Xel_DirCheck;

typedef struct Xel_Deriv_Comp { /* one derivative element */
    Boolean checked;
    double h_opt;       /* the difference interval */
    double diff_approx; /* the element by differences */
    Integer itns;       /* of the search for the interval */
    Boolean ok;
    const char* comment; /* the verdict on the interval */
    Boolean const_zero;  /* confirmed as a constant zero */
    double rel_err;
} Xel_Deriv_Comp;

typedef struct Xel_FD_Interval { /* the difference intervals of one variable */
    double h_forward, h_central;
    double err_est; /* the error of a forward difference */
} Xel_FD_Interval;

typedef struct Xel_Deriv_Check {
    Xel_CheckSpec spec;
    Integer n_grad_missing, n_jac_missing; /* elements that the caller left unset, */
    Integer n_grad_const, n_jac_const;     /* and those of them found to be constant */
    Xel_DerivLevel level, level_before;
    Xel_DirCheck f_simple, c_simple; /* the objective or the residuals; the constraints */
    Xel_Deriv_Comp* f_comp;          /* for each variable, or m by n for residuals */
    Xel_Deriv_Comp* c_comp;          /* ncnlin by n; NULL without nonlinear constraints */
    Xel_FD_Interval* fd_int;         /* for each variable */
    Xel_DerivPrint print_deriv;
} Xel_Deriv_Check;

/* One moment of a run: an iteration, a solution, a derivative check. comm tells which (iter_report and its kin); the
   members that this kind of report doesn't fill are 0. The arrays are the solver's: don't change or keep them. */
typedef struct Xel_Search_Report {
    Integer m, n;   /* residuals, constraints or rows; variables */
    Integer numinf; /* violated bounds and constraints of an integer solution */
    double* x;
    double f;   /* the objective, or the sum of infeasibilities while ninf > 0 */
    double obj; /* of a nonlinear problem, an integer solution or a node */
    double* g;
    double* diag_t; /* the diagonal of the working set's factor */
    double* fvec;
    double* fjac;
    double* conjac;
    Integer tdfjac, tdconjac;
    double step;
    double step_norm; /* the length of the last change of x */
    double norm_g;    /* of the projected gradient */
    double cond_h;    /* condition of the Hessian's approximation; of sequential quadratic programming: */
    double cond_hess, cond_hz;
    double cond_t, cond_rz;
    Boolean conv_1, conv_2, conv_3;                      /* the three convergence tests, */
    Boolean event_m, event_c, event_i, event_l, event_r; /* and the letters after them */
    double norm_nlc_viol;
    Integer grade; /* the rank used for a least-squares step */
    double* s;     /* singular values of the Jacobian */
    Integer* state;
    Integer iter, minor_iter;
    double merit, violtn, penalty;
    Integer nf;
    Boolean local_search;
    Integer nclin, ncnlin;
    Integer nactiv;     /* elements of diag_t */
    Integer jdel, jadd; /* constraints that left and entered the working set */
    Integer ninf;
    double sinf;
    Integer bnd, lin, nln; /* bounds, linear and nonlinear constraints in the working set */
    double* t;             /* the working set's factor; NULL without linear constraints in it */
    Integer tdt;
    double* r; /* the reduced Hessian's factor, where has_r */
    double* diag_r;
    Integer tdr;
    Integer nart; /* artificial constraints */
    Integer nrz, nz;
    double norm_gz, norm_gf; /* of the reduced and of the free gradient */
    Integer nopt;
    double min_lm; /* the smallest multiplier */
    double qp_cond_t, qp_cond_rz, qp_rzz;
    Boolean has_r;
    double* ax;
    double* conf;
    Integer nrank;
    Integer *bnd_index, *lin_index; /* which bounds and constraints are in the working set */
    double *lambda, *bnd_lambda, *art_lambda;
    Integer refinement_con; /* the constraint with the largest violation after refinement */
    double refinement_viol;
    Boolean moved; /* nmoved variables went to their bounds */
    Integer nmoved;
    Boolean feasible;
    Boolean not_satisfied; /* the constraints can't be met to the accuracy asked for */
    Boolean first_report;
    double *bl, *bu;
    Xel_EndState endstate;
    Xel_Deriv_Check* deriv_info;
    double fmin, fmax; /* on the simplex, */
    double* simplex;   /* which has n + 1 rows of n */
    const char* prob_str;
    Integer chk_tdfjac;

    /* A column or row of a sparse solution. */
    Boolean sol_is_col;
    Integer sol_index;
    char *sol_name, *sol_flag, *sol_key;
    double sol_value, sol_lower, sol_upper, sol_lambda, sol_objg;

    /* An iteration of a sparse solver. */
    Boolean sp_feasible;
    Boolean sp_qp; /* norm_rg, ns and cond_hz are given */
    Integer pp;
    double dj;
    Integer s_plus, s_minus, b_plus, b_minus;
    double pivot;
    Integer lenl, lenu, ncp;
    double norm_rg;
    Integer ns;

    /* Branch and bound. */
    Integer nnodes, node, parent;
    char** crnames;
    Xel_NodeState node_state;
    Integer branch_var; /* from 1 */
    double x_before, x_after, node_lower, node_upper;
    Integer depth;

    Boolean posdef; /* the Hessian was positive definite */
} Xel_Search_Report;

/* Clears a report: endstate and node_state are not set, everything else 0. NULL is ignored. */
XEL_API void e04paz(Xel_Search_Report* st);

/* The option print_fun: called in place of each piece of printout. */
typedef void (*Xel_PrintFunction)(const Xel_Search_Report* st, Xel_Comm* comm);

/* ---- The options of a solver ----

       Xel_Optim_Options options;
       e04xxc(&options);
       options.max_iter = 200;
       ... solve, with &options ...
       e04xzc(&options, "all", &fail);

   No solver prints anything after

       options.list = options.print_gcheck = FALSE;
       options.print_level = Xel_NoPrint;
       options.print_deriv = Xel_D_NoPrint;

   A member that is not set leaves the solver to its default; each solver says which members it reads. Solvers store
   their results in some members, and allocate those arrays whose pointer is NULL. Such an array stays with the record,
   for the caller to read and for the next run to use again, until e04xzc frees it; one that the caller put there is
   never freed. Don't touch the members ending in _shadow and _length. */
typedef struct Xel_Optim_Options {
    const char *name, *long_name; /* the solver that used the record last, or whose options were read last */
    Integer init1, init2;         /* marks of an initialised record */
    Xel_LineSearchKind minlin;
    Integer grade;
    Integer nf, iter; /* results: evaluations of the objective, iterations */
    Integer max_iter, minor_max_iter;
    Boolean min_infeas;
    double f_est;
    double step_max, step_limit, max_line_step;
    double f_prec;
    double linesearch_tol, optim_tol;
    double *conf, *conf_shadow;
    double *conjac, *conjac_shadow;
    double *h, *h_shadow;
    Boolean h_unit_init;
    Integer h_reset_freq;
    double *s, *s_shadow; /* singular values and right singular vectors of the Jacobian */
    double *v, *v_shadow;
    Integer tdv;
    double *delta, *delta_shadow;
    double *hesl, *hesl_shadow; /* the Hessian's factors: unit lower triangle and diagonal */
    double *hesd, *hesd_shadow;
    Integer *state, *state_shadow; /* of the variables, then of the constraints */
    Xel_InitialState init_state;
    Boolean obj_deriv, con_deriv;
    double f_diff_int, c_diff_int;
    Integer obj_check_start, obj_check_stop;
    Integer con_check_start, con_check_stop;
    Xel_GradCheck verify_grad;
    Boolean hessian;
    Boolean local_search;
    Boolean deriv_check; /* 145 while not set */
    Boolean list;        /* print the options in force */
    Boolean print_gcheck;
    Xel_DerivPrint print_deriv;
    Xel_PrintLevel print_level, minor_print_level;
    char outfile[512]; /* printout is appended to it; "" or "stdout" for standard output */
    Xel_PrintFunction print_fun;
    double *ax, *ax_shadow;
    double *lambda, *lambda_shadow;
    Integer fcheck;
    double crash_tol;
    Integer reset_ftol;
    Integer fmax_iter;
    double ftol, lin_feas_tol, nonlin_feas_tol;
    Integer hrows;
    double inf_bound, inf_step;
    Integer max_df;
    Xel_ProblemKind prob;
    double rank_tol;
    Xel_StartKind start;
    Integer debug_iter, minor_debug_iter;
    Boolean debug;
    Boolean mem_set; /* a solver allocated arrays */
    Integer nprob, n, nclin, ncnlin;

    /* Sparse problems. */
    Boolean minimize;
    Integer factor_freq, partial_price, max_sb;
    double lu_factor_tol, lu_sing_tol, lu_update_tol;
    double pivot_tol, scale_tol;
    Xel_CrashMode crash;
    Xel_ScaleMode scale;
    char prob_name[9], obj_name[9], bnd_name[9], rhs_name[9], range_name[9];
    char **crnames, **crnames_shadow; /* of the columns, then of the rows */
    Integer nsb;
    Integer sparse_lim1, sparse_lim2, sparse_lim3, sparse_lim4;
    double col_lo_default, col_up_default, infinity;
    Integer ncol_approx, nrow_approx;
    double est_density;
    Xel_MPSOutput output_level;

    /* Estimates of derivatives. */
    Xel_DerivWanted deriv_want;
    Boolean use_hfwd_init;
    double f_prec_used;

    /* Sparse nonlinear problems. */
    Boolean print_80ch;
    Boolean feas_exit;
    Integer hess_freq;
    double elastic_wt, lu_den_tol;
    Integer part_price, scale_opt, expand_freq, hess_update;
    Integer iter_lim;
    double major_opt_tol, minor_opt_tol;
    double unbounded_obj, major_step_lim;
    Integer major_iter_lim;
    double major_feas_tol;
    Integer minor_iter_lim;
    double minor_feas_tol;
    double violation_limit;
    double nz_coef;
    Boolean deriv_linesearch;
    Xel_HessStorage hess_storage;
    Xel_OptDirection direction;
    Integer nf_con, major_iter; /* results: evaluations of the constraints, major iterations */

    /* Elements of the arrays that the library allocated. */
    ptrdiff_t conf_length, conjac_length, h_length, s_length, v_length, delta_length, hesl_length, hesd_length;
    ptrdiff_t state_length, ax_length, lambda_length, crnames_length;
} Xel_Optim_Options;

/* Initialises a record: no member is set, no array there. It frees nothing, so call e04xzc first on a record that was
   used. NULL is ignored. */
XEL_API void e04xxc(Xel_Optim_Options* options);

/* Reads the options of a solver from the file optfile ("stdin": standard input), which looks like this:

       begin e04mfc                     the solver, or its other name: xel_opt_lp
         max_iter = 200                 a member of the record and its value; = can be left out
         print_level = Xel_Soln         capitals or small letters
       end

   and may hold blocks of other solvers and comments as in C, which may nest. The first block for the solver called name
   counts. A record that isn't initialised is, and one that is keeps what the file doesn't set. With print TRUE the
   accepted options are listed; outfile is "stdout", "stderr" or a file to append to.
   Refuses unknown solvers (XE_NOT_FUN_NAME) and files that can't be opened. A fault in the file is reported with its
   line, the option is not set, and reading goes on; fail holds the last one. */
XEL_API void e04xyc(const char* name, const char* optfile, Xel_Optim_Options* options, Boolean print,
                    const char* outfile, XelError* fail);

/* Frees the arrays that solvers allocated in the record: the one named by member ("s", "v", "hesl", "hesd", "state",
   "delta", "ax", "lambda", "conf", "conjac", "h", or "names" for crnames), or all of them for "all" or "". Everything
   else in the record stays. Refuses other names (XE_STR_UNKNOWN); a NULL or uninitialised record is left alone. */
XEL_API void e04xzc(Xel_Optim_Options* options, const char* member, XelError* fail);

/* ---- The caller's functions ----

   Each receives the solver's Xel_Comm last: comm->flag says whether derivatives are wanted (2) or only values (0), and
   a negative value stored there stops the solver with XE_USER_STOP. Derivatives that are left alone where a solver lets
   them be missing are estimated by differences. */

/* *objf := F(x), and g := its gradient where the solver uses one. */
typedef void (*Xel_Objective)(Integer n, const double x[], double* objf, double g[], Xel_Comm* comm);

/* *objf := F(x) alone. */
typedef void (*Xel_ObjectiveValue)(Integer n, const double x[], double* objf, Xel_Comm* comm);

/* conf := c(x) and conjac, ncnlin by n, := its Jacobian, for the constraints with needc[i] nonzero. */
typedef void (*Xel_Constraints)(Integer n, Integer ncnlin, const Integer needc[], const double x[], double conf[],
                                double conjac[], Xel_Comm* comm);

/* f := the m residuals at x, and fjac[i * tdfjac + j] := the derivative of f_i by x_j. */
typedef void (*Xel_Residuals)(Integer m, Integer n, const double x[], double f[], double fjac[], Integer tdfjac,
                              Xel_Comm* comm);

/* The same without derivatives. */
typedef void (*Xel_ResidualValues)(Integer m, Integer n, const double x[], double f[], Xel_Comm* comm);

/* The second derivatives of F at x: hesd := the diagonal, hesl := what is beneath it, row by row. On entry hesd holds the
   gradient. */
typedef void (*Xel_SecondDerivatives)(Integer n, const double x[], double hesl[], double hesd[], Xel_Comm* comm);

/* hx := H x; the elements of hx are 0 before. jthcol is 0, or j from 1 on when x is the j-th unit vector and hx therefore
   column j of H. h and tdh are those given to the solver. */
typedef void (*Xel_HessianProduct)(Integer n, Integer jthcol, const double h[], Integer tdh, const double x[],
                                   double hx[], Xel_Comm* comm);

/* ---- Linear and quadratic programs ----

   e04mfc minimises c'x, e04nfc a quadratic function F(x) as well, subject to bl <= (x, A x) <= bu: active-set methods on
   dense matrices, for up to some hundreds of variables.

       e04mfc   options->prob   Xel_LP (default)   c'x
                                Xel_FP             none: any feasible point will do
       e04nfc   options->prob   Xel_QP2 (default)  c'x + x'H x / 2
                                Xel_QP4            the same with H = R'R
                                Xel_QP1, Xel_QP3   these two without c'x
                                Xel_LP, Xel_FP

     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     cvec       c; NULL where F has no such part
     h          the upper triangle of H, or R; only its first options->hrows rows, where the others are zero
     qphess     NULL, or a function that multiplies by H in place of h, which is then just handed on to it
     x          in: where to start; out: the solution
     objf       returns F(x), or the sum of the violations if no point is feasible
     options    NULL for the defaults, or: prob, start, ftol (of the constraints), optim_tol, crash_tol, inf_bound, inf_step,
                max_iter, fcheck, reset_ftol, min_infeas (TRUE: without a feasible point, find the smallest sum of
                violations), list, print_level, outfile, print_fun, debug, debug_iter; of e04nfc also rank_tol, hrows, max_df
                (the most variables that H can leave free at a time), and fmax_iter for the way to a feasible point.
                Returns iter, nf (products with H) and the arrays state, ax = A x and lambda, the multipliers; state is
                also what a warm start begins with
     comm       NULL, or what qphess and print_fun are to receive

   A constraint may be violated by ftol, 1e-8 unless set. It is less where numbers are small, so that they may have any
   unit: for a row whose length and bound are below 1, and for all constraints if all bounds are.

   H may be indefinite: the solution is then one of perhaps many local ones. Warnings leave the last point in x:
   XW_SOLN_NOT_UNIQUE (of a linear program: a solution, perhaps one of many), XW_DEAD_POINT (of a quadratic one: the same
   if H is semidefinite, else perhaps no minimum), XW_NOT_FEASIBLE, XW_TOO_MANY_ITER, XW_OVERFLOW_WARN (a working set so
   ill-conditioned that x may be inaccurate). So do XE_UNBOUNDED, XE_HESS_TOO_BIG (max_df is too small) and XE_USER_STOP,
   when qphess asked for it. */
XEL_API void e04mfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
                    const double cvec[], double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_opt_lp e04mfc
XEL_API void e04nfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
                    const double cvec[], const double h[], Integer tdh, Xel_HessianProduct qphess, double x[],
                    double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_qp e04nfc

/* ---- Linear least squares with linear constraints ----

   Minimises F(x) subject to bl <= (x, A x) <= bu, where options->prob chooses F:

       Xel_LS1 (default)  ||b - H x||^2 / 2        Xel_FP   none: any feasible point will do
       Xel_LS3            the same with R for H    Xel_LP   c'x
                                                   Xel_QP1  x'H x / 2, H positive semidefinite
                                                   Xel_QP3  ||R x||^2 / 2
   Xel_LS2, Xel_LS4, Xel_QP2 and Xel_QP4 add c'x to the one before.

     m          rows of H or R; of a QP's H, which is square: the first m variables have a part in it. m <= n but for
                Xel_LS1 and Xel_LS2. Not used by Xel_FP and Xel_LP
     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     cvec, b, h c, b and H, or the upper triangle of R; NULL where F has no such part. b and h are overwritten: h with the
                factor of the Hessian in the frame of the working set, or with that of the Hessian itself, in the order
                of kx, if options->hessian is TRUE; b with the residual in that frame
     kx         the variables (from 1) that the columns of R belong to; returned for every F, n elements
     x          in: where to start; out: the solution
     objf       returns F(x), or the sum of the violations if no point is feasible
     options    NULL for the defaults, or: prob, start, ftol (of the constraints), rank_tol, crash_tol, inf_bound, inf_step,
                fmax_iter, max_iter, hessian, list, print_level, outfile, print_fun. Returns iter and the arrays state,
                ax = A x and lambda, the multipliers; state is also what a warm start begins with
     comm       NULL, or what print_fun is to receive

   Warnings leave the last point in x: XW_SOLN_NOT_UNIQUE (a solution, perhaps one of many), XW_NOT_FEASIBLE,
   XW_TOO_MANY_ITER, XW_OVERFLOW_WARN (a working set so ill-conditioned that x may be inaccurate). So do XE_UNBOUNDED and
   XE_CYCLING. ftol is that of e04mfc. The Hessian isn't checked for being semidefinite beyond a line of printout. What a
   variable adds to it counts as 0 where others explain all but a part of rank_tol, for most kinds of F 1e-7: where they
   are that much alike, F may seem unbounded, so set it to less, such as 1e-14. */
XEL_API void e04ncc(Integer m, Integer n, Integer nclin, const double a[], Integer tda, const double bl[],
                    const double bu[], const double cvec[], double b[], double h[], Integer tdh, Integer kx[],
                    double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lin_lsq e04ncc

/* ---- Smooth functions with linear and nonlinear constraints ----

   e04ucc minimises F(x), e04unc the sum of squares F(x) = ((y_1 - f_1(x))^2 + ... + (y_m - f_m(x))^2) / 2, subject to
   bl <= (x, A x, c(x)) <= bu: sequential quadratic programming, for up to some hundreds of variables.

     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin + ncnlin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an
                equation
     objfun     F with its gradient, or the f_i with their Jacobian. Where comm->resid_index isn't 0, only the f_i of
                that number, from 1, is wanted, as while its derivatives are checked one by one
     confun     c with its Jacobian; not called for ncnlin = 0
     x          in: where to start; out: the solution
     objf, g    return F(x) and its gradient; f, fjac: the f_i and their Jacobian
     options    NULL for the defaults, or these below
     comm       NULL, or what the functions are to receive. A function may set constant derivatives once, while
                comm->first is TRUE: the arrays keep them. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   Options:
     obj_deriv, con_deriv  FALSE where objfun or confun leaves derivatives out. They are then estimated by differences,
                           with the intervals f_diff_int and c_diff_int, or computed ones. Computing these takes some
                           calls for each variable
     verify_grad           the check of the others: along one direction (the default), or one by one for the variables
                           from obj_check_start to obj_check_stop and con_check_start to con_check_stop, but for
                           constant elements of a Jacobian that are set once. Xel_X...: at x instead of the nearest
                           point within the linear constraints
     f_prec                the relative error of F and c
     start                 Xel_Warm: with the working set, the multipliers and the Hessian that an earlier run, with
                           hessian TRUE, left in state, lambda and h. It must have been of the same size (XE_ARRAY_CONS)
     h_reset_freq          of e04unc: the iterations after which J'J takes the place of the Hessian that updates made;
                           h_unit_init TRUE: not at the start
     optim_tol, lin_feas_tol, nonlin_feas_tol, max_iter, minor_max_iter, step_limit, linesearch_tol, crash_tol,
     inf_bound, inf_step, list, print_level, minor_print_level, print_deriv, outfile, print_fun; of e04ucc also debug,
     debug_iter and minor_debug_iter

   They return iter, nf (of e04unc without the calls that check derivatives) and the arrays state (0: free; 1, 2: at the
   lower and the upper bound; 3: an equation; -2, -1: below and above the bounds), lambda (the derivatives of the
   objective by the bounds), conf = c(x), conjac, and h: with hessian TRUE an upper triangle R, where R'R approximates
   the Hessian of the Lagrangian.

   F and the x_j may have any units; the tolerances of nonlinear constraints are absolute. Only where F is below 1e-10
   everywhere, as with residuals of some millionths, any point may count as a solution: multiply the f_i and y by a
   million then.

   Warnings leave the last point in x. XW_NOT_CONVERGED: it seems to be a solution, but the next step would still be a
   long one, as where constraints depend on each other. XW_LIN_NOT_FEASIBLE and XW_NONLIN_NOT_FEASIBLE: the constraints
   contradict each other, at least near x. XW_KT_CONDITIONS: no better point was found, though this is no solution to the
   accuracy asked for; often derivatives are wrong, nonlinear constraints contradict each other, or F has no minimum.
   XW_TOO_MANY_ITER. XE_DERIV_ERRORS: the check found wrong derivatives. */
XEL_API void e04ucc(Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda, const double bl[],
                    const double bu[], Xel_Objective objfun, Xel_Constraints confun, double x[], double* objf,
                    double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_nlp e04ucc

XEL_API void e04unc(Integer m, Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda,
                    const double bl[], const double bu[], const double y[], Xel_Residuals objfun,
                    Xel_Constraints confun, double x[], double* objf, double f[], double fjac[], Integer tdfjac,
                    Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_nlin_lsq e04unc

/* Estimates the gradient and the Hessian of F at x by differences. options->deriv_want chooses:

       Xel_Grad_HessFull  (default) both from values of F
       Xel_Grad_HessDiag  the same, with only the Hessian's diagonal, as n elements
       Xel_HessFull       the Hessian from gradients, which objfun returns

     objf, g                return F(x) and its gradient, n elements
     h_forward, h_central   return the intervals used; NULL: not wanted. With options->use_hfwd_init TRUE the positive
                            elements of h_forward are where the search for them starts
     hess                   returns the Hessian, n by n
     deriv_info             returns, for each variable, Xel_Deriv_OK or what made its interval hard to find
     options                NULL for the defaults, or besides: f_prec (the relative error of F), print_deriv, list and
                            outfile. Returns f_prec_used and nf
     comm                   NULL, or what objfun is to receive

   The warning XW_DERIV_INFO says that some element of deriv_info isn't Xel_Deriv_OK; constant and linear functions are
   such cases. */
XEL_API void e04xac(Integer n, double x[], Xel_Objective objfun, double* objf, double g[], double h_forward[],
                    double h_central[], double hess[], Integer tdh, Xel_DerivResult deriv_info[],
                    Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_estimate_deriv e04xac

/* ---- Sums of squares ----

   A minimum of F(x) = f_1(x)^2 + ... + f_m(x)^2, m >= n. e04fcc needs the values of the f_i alone, e04gbc also their
   derivatives: with them it takes fewer evaluations and gets nearer to the solution.

     lsqfun     the f_i, with their Jacobian for e04gbc as comm->flag says: 0 only the f_i are wanted, 1 only the
                Jacobian, 2 both
     x          in: where to start; out: the solution
     fsumsq     returns F(x)
     fvec       returns the f_i, m elements
     fjac       returns the Jacobian, m by n with rows tdfjac apart; that of e04fcc is estimated by differences
     options    NULL for the defaults, or: optim_tol (accuracy of x), max_iter, step_max (below), linesearch_tol
                (between 0 and 1: how closely each step is searched for; near 1 where an evaluation is costly), list,
                print_level, outfile, print_fun; of e04gbc also minlin and deriv_check (below). Returns iter, nf, grade
                and the arrays s and v, the singular values of the Jacobian and, in its columns, its right singular
                vectors
     comm       NULL, or what the functions are to receive. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   In one iteration x moves by step_max at most, 1e5 unless you set it. A rate of 1e10 per second is out of reach then:
   count in nanoseconds, or set step_max to the size of the largest x_j. A run that this holds back ends with a warning.

   e04gbc checks the Jacobian at the start. The check can refuse one that is right where F curves a lot: then set
   options->deriv_check to FALSE. Where a Jacobian costs much more than the f_i, set options->minlin to Xel_Lin_NoDeriv.

   Choose units in which the x_j are of similar size: combinations of them that hardly change the f_i beside others
   count as not determined, and step_max holds for all. e04fcc looks at differences over 1e-8 (1 + |x_j|): an x_j for
   which the f_i don't change over that stays where it is, and only e04ycc warns of it.

   Warnings leave the best point in x. XW_COND_MIN: no lower point was found, though the conditions of a minimum don't hold
   to the accuracy asked for. x may be the solution none the less, but hardly where the x_j differ by many powers of ten.
   XW_TOO_MANY_ITER. XE_SVD_FAIL: the Jacobian isn't finite. */
XEL_API void e04fcc(Integer m, Integer n, Xel_ResidualValues lsqfun, double x[], double* fsumsq, double fvec[],
                    double fjac[], Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lsq_noderiv e04fcc
XEL_API void e04gbc(Integer m, Integer n, Xel_Residuals lsqfun, double x[], double* fsumsq, double fvec[],
                    double fjac[], Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lsq_deriv e04gbc

/* The covariances of the parameters that e04fcc or e04gbc has just fitted, with its options record. They hold as far as
   the f_i are nearly linear around the solution.

     job        0: the variances of all parameters are returned in cj; j from 1 to n: column j of the covariance matrix;
                -1: the whole matrix takes the place of options->v, which can't be used again then
     fsumsq     F(x), as returned by the fit

   The warning XW_LIN_DEPEND says that the parameters depend on each other: only errnum combinations are determined. */
XEL_API void e04ycc(Integer job, Integer m, Integer n, double fsumsq, double cj[], Xel_Optim_Options* options,
                    XelError* fail);

/* ---- Smooth functions without constraints ----

   A minimum of F(x). e04dgc uses the gradient, and storage for some vectors only: for many variables, up to hundreds of
   thousands. e04ccc uses values alone and no derivative at all: for a few variables and functions that aren't smooth.

     objfun     F, for e04dgc with its gradient
     x          in: where to start; out: the solution
     objf, g    return F(x) and its gradient
     comm       NULL, or what the functions are to receive. print_fun can end a run of e04dgc, too, by a negative flag
                in the report of a step; in the first and the last report, and with e04ccc, that has no effect

   Options of e04dgc, which returns iter and nf:
     optim_tol       the relative accuracy of F; half as many digits of x are right
     f_prec          the relative error of its values
     f_est           an estimate of F at the solution, which helps with the first step
     verify_grad     the check of the gradient at the start: along one direction (the default), Xel_CheckObj for one by one,
                     or Xel_NoCheck; obj_check_start, obj_check_stop and print_gcheck belong to it
     max_line_step, linesearch_tol, max_iter, list, print_level, outfile, print_fun, debug, debug_iter
   Options of e04ccc, which returns iter and nf:
     optim_tol       the spread of values at which to stop
     max_iter        the most evaluations
     list, print_level, outfile, print_fun

   Choose units in which F and x are of order 1: of a function that is tiny everywhere each point may count as a minimum.

   Warnings leave the best point in x. XW_NO_IMPROVEMENT: no lower point was found. Where the gradient is tiny, x is the
   solution, as when a single step has led there. XW_COND_MIN: F is lower nearby, but the search can't get there.
   XW_STEP_BOUND_TOO_SMALL: max_line_step. XW_TOO_MANY_ITER. XE_GRAD_TOO_SMALL: the gradient at the start is zero, so that
   x may be the solution already. XE_DERIV_ERRORS: the gradient is wrong. */
XEL_API void e04ccc(Integer n, Xel_ObjectiveValue objfun, double x[], double* objf, Xel_Optim_Options* options,
                    Xel_Comm* comm, XelError* fail);
#define xel_opt_simplex e04ccc
XEL_API void e04dgc(Integer n, Xel_Objective objfun, double x[], double* objf, double g[], Xel_Optim_Options* options,
                    Xel_Comm* comm, XelError* fail);
#define xel_opt_conj_grad e04dgc

/* ---- Smooth functions of variables with simple bounds ----

   A minimum of F(x) subject to bl <= x <= bu. e04lbc uses first and second derivatives, e04kbc first ones, e04jbc none.

     objfun     F, with its gradient where comm->flag is 2. e04jbc doesn't use g
     hessfun    the second derivatives
     bound      Xel_Bounds       bl and bu hold a bound for each variable; -1e10 and 1e10 or beyond are none, equal ones fix
                                 it
                Xel_BoundsZero   x >= 0
                Xel_BoundsEqual  bl[0] and bu[0] hold for all variables
                Xel_NoBounds     none. In these three cases bl and bu, n elements each, are set accordingly
                Xel_NoBounds_One_Call  none, for an e04jbc whose objfun has many values at a time: when comm->flag is 3, it
                                 replaces each step g[j] by F at x with x[j] + g[j] in place of x[j]
     x          in: where to start; out: the solution
     objf, g    return F(x) and its gradient
     options    NULL for the defaults, or: optim_tol (accuracy of x), max_iter, step_max (the longest step, 1e5),
                linesearch_tol (between 0 and 1: how closely each step is searched for), deriv_check, list, print_level,
                outfile, print_fun. Returns iter, nf and the arrays state (above 0: free; -1 and -2: at the upper and
                the lower bound; -3: fixed), hesl and hesd (the factors L and D of the Hessian L D L' over the free
                variables)
     comm       NULL, or what the functions are to receive. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   Choose units in which F and x are of order 1: of a function that is tiny everywhere each point may count as a minimum.

   e04lbc and e04kbc check the derivatives at the start, unless options->deriv_check is FALSE. The check and the differences
   of e04jbc also evaluate F a little outside the bounds.

   e04jbc and e04kbc can go on from an earlier run with the same record and n, which is quick where F or the bounds have
   changed a little. Set options->init_state to

       Xel_Init_H_S    to begin with the Hessian and the states that it left in hesl, hesd and state
       Xel_Init_All    to use objf and g as well, which must then be those of F at x
       Xel_Init_F_G_H  (e04kbc) to use objf, g and a diagonal Hessian of yours in hesd

   They also take options->f_est (an estimate of F at the solution), and local_search: FALSE saves the search for a lower
   point around the solution, which tells a minimum from a saddle point. e04kbc takes minlin: Xel_Lin_NoDeriv where a
   gradient costs much more than F.

   Warnings leave the best point in x. XW_COND_MIN: no lower point was found, though the conditions of a minimum don't hold
   to the accuracy asked for. x may be the solution none the less, but hardly where the x_j differ by many powers of ten.
   XW_LAGRANGE_MULT_ZERO: x is a solution as far as can be told, but F hardly changes when some of the variables leave
   their bounds. XW_TOO_MANY_ITER. */
XEL_API void e04jbc(Integer n, Xel_Objective objfun, Xel_BoundKind bound, double bl[], double bu[], double x[],
                    double* objf, double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_bounds_noderiv e04jbc
XEL_API void e04kbc(Integer n, Xel_Objective objfun, Xel_BoundKind bound, double bl[], double bu[], double x[],
                    double* objf, double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_bounds_deriv e04kbc
XEL_API void e04lbc(Integer n, Xel_Objective objfun, Xel_SecondDerivatives hessfun, Xel_BoundKind bound, double bl[],
                    double bu[], double x[], double* objf, double g[], Xel_Optim_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_opt_bounds_2_deriv e04lbc

/* Estimates for e04jbc at the point x.

     delta      returns intervals for forward differences, n elements
     hesd       returns estimates of the second derivatives, 0.01 at least, n elements
     objf, g    return F(x) and its gradient by central differences

   e04jbc calls it by itself, unless options->delta is given. XE_CANCEL_ERR: rounding errors make up too much of the
   gradient, as where it vanishes. */
XEL_API void e04hbc(Integer n, Xel_Objective objfun, double x[], double delta[], double hesd[], double* objf,
                    double g[], Xel_Comm* comm, XelError* fail);

/* ---- Checks of derivatives ----

   They compare a caller's derivatives at x with differences: e04yac the Jacobian of a sum of squares, e04hcc the gradient
   of a function, e04hdc its second derivatives. XE_DERIV_ERRORS: these disagree, most often because there is a mistake in
   the formulas; choose an x without zeros and ones, where that shows. All that was evaluated at x is returned. */
XEL_API void e04yac(Integer m, Integer n, Xel_Residuals lsqfun, const double x[], double fvec[], double fjac[],
                    Integer tdfjac, Xel_Comm* comm, XelError* fail);
XEL_API void e04hcc(Integer n, Xel_Objective objfun, const double x[], double* objf, double g[], Xel_Comm* comm,
                    XelError* fail);
XEL_API void e04hdc(Integer n, Xel_Objective objfun, Xel_SecondDerivatives hessfun, const double x[], double g[],
                    double hesl[], double hesd[], Xel_Comm* comm, XelError* fail);

/* ---- Functions of one variable ---- */

/* *fc := f(xc), and *gc := f'(xc). flag in comm has no meaning here. */
typedef void (*Xel_LineFunction)(double xc, double* fc, Xel_Comm* comm);
typedef void (*Xel_LineFunctionWithSlope)(double xc, double* fc, double* gc, Xel_Comm* comm);

/* The minimum of a function on an interval, one of them if there are several; e04bbc uses derivatives.

     e1, e2     relative and absolute accuracy of x. One below the machine precision stands for 1e-8 of the interval's
                length, or of x and of 1 where these are less
     a, b       the interval; return what is left of it
     max_fun    the most evaluations, at least 3, for e04bbc 2
     x, f, g    return the minimum with its value and slope
     comm       NULL, or what funct is to receive

   After the warning XW_MAX_FUN these are the best so far. XW_COND_MIN: the function has no finite value where it was
   evaluated. */
XEL_API void e04abc(Xel_LineFunction funct, double e1, double e2, double* a, double* b, Integer max_fun, double* x,
                    double* f, Xel_Comm* comm, XelError* fail);
XEL_API void e04bbc(Xel_LineFunctionWithSlope funct, double e1, double e2, double* a, double* b, Integer max_fun,
                    double* x, double* f, double* g, Xel_Comm* comm, XelError* fail);

/* ---- Sparse linear and convex quadratic programs ---- */

/* hx := H x, for the first ncolh variables. comm->first is TRUE at the first call of a run; comm->flag is the caller's own,
   and can't stop it. */
typedef void (*Xel_SparseHessian)(Integer ncolh, const double x[], double hx[], Xel_Comm* comm);

/* Minimises c'x + x'H x / 2 subject to bl <= (x, A x) <= bu, for thousands of variables and rows. Without H this is a
   linear program, without c either the search for a feasible point.

     n, m, nnz  variables, rows of A, elements of A
     iobj       the row of A, from 1, that holds c; its bounds must be infinite. 0: there is none
     ncolh      the variables that H concerns, the first ones; 0: none
     qphx       multiplies by H, which must be positive semidefinite; NULL for ncolh = 0
     a, ha, ka  A by columns: column j has the elements a[k] in the rows ha[k], from 1, for ka[j] <= k < ka[j+1]
     bl, bu     n + m bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     xs         n + m elements. in: where to start, a point that satisfies the constraints or lies near the solution if
                there is one; out: x, then A x
     ninf, sinf return how many of them are beyond their bounds, and the sum of that; 0 at a solution
     obj        returns the objective
     options    NULL for the defaults, or these below
     comm       NULL, or what qphx and print_fun are to receive

   Options:
     minimize                   FALSE: maximise
     start                      Xel_Warm: from state, xs and nsb as an earlier run left them, for a program of the same size
     max_sb                     the most superbasic variables (below); a quadratic program needs one for each dimension
                                in which its solution is determined by H alone
     scale, scale_tol           scaling of rows and columns, and when it is good enough
     crash, crash_tol           how the first basis is chosen
     ftol, optim_tol            feasibility and optimality tolerances, for the scaled program
     max_iter, partial_price, pivot_tol, fcheck, factor_freq, reset_ftol, lu_factor_tol, lu_update_tol, lu_sing_tol,
     inf_bound, inf_step, prob_name, obj_name, rhs_name, range_name, bnd_name, crnames, list, print_level, outfile,
     print_fun
   They return iter, nf (calls of qphx), nsb and the arrays state and lambda, n + m elements each. state: 0 and 1 at the
   lower and upper bound, 2 superbasic, 3 basic. lambda: the derivatives of the objective by the bounds.

   Warnings leave the last point in xs. XW_SOLN_NOT_UNIQUE: the objective has its minimum elsewhere, too. XW_NOT_FEASIBLE:
   the constraints contradict each other, and sinf is as small as can be. XW_TOO_MANY_ITER. XE_UNBOUNDED: the objective
   has no minimum. XE_HESS_INDEF: H isn't semidefinite. */
XEL_API void e04nkc(Integer n, Integer m, Integer nnz, Integer iobj, Integer ncolh, Xel_SparseHessian qphx,
                    const double a[], const Integer ha[], const Integer ka[], const double bl[], const double bu[],
                    double xs[], Integer* ninf, double* sinf, double* obj, Xel_Optim_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_opt_sparse_convex_qp e04nkc

/* ---- Sparse nonlinear programs ---- */

/* conf := what the first ncnln rows owe to x, the first njnln variables. conjac := the nnzjac derivatives where comm->flag
   is 2: column by column, in each the rows in the order of ha. */
typedef void (*Xel_SparseConstraints)(Integer ncnln, Integer njnln, Integer nnzjac, const double x[], double conf[],
                                      double conjac[], Xel_Comm* comm);

/* Minimises F(x) + c'x subject to bl <= (x, f(x) + A x) <= bu, for thousands of variables and rows. F and f are smooth, and
   concern the first variables and the first rows only.

     confun, objfun  give f and F; NULL where ncnln or nonln is 0. With comm->flag = -1 they say that they aren't defined
                     at x, so that a shorter step is tried; any other negative value stops the run. They are only called
                     for x within its bounds and on the linear rows, but for differences
     n, m, nnz       variables, rows, elements of A
     ncnln, njnln    rows with a nonlinear part, and the variables that it concerns; both may be 0
     nonln           variables of F
     iobj            the row of A, from 1, that holds c; its bounds must be infinite. 0: there is none. -1: there is no row
                     at all, and the first one, which has no bounds either, stands in
     a, ha, ka       A by columns, as e04nkc takes it. In the first njnln columns the elements of the first ncnln rows stand
                     for the derivatives of f, and come first; their values in a count only where confun leaves them unset
                     though options->con_deriv is TRUE
     bl, bu          n + m bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     xs              n + m elements. in: where to start, from the nearest point that satisfies the linear rows; out: x, then
                     the values of the rows
     ninf, sinf      return how many rows are beyond their bounds, and the sum of that; 0 at a solution
     objf            returns the objective
     comm            NULL, or what the functions are to receive
     options         NULL for the defaults, or these below

   For example, x[0]^2 + 3 x[2] is minimised subject to x[0] x[1] + x[2] >= 2 and x[0] + x[1] <= 4 with n = 3, m = 3,
   ncnln = 1, nonln = 1, njnln = 2, iobj = 3, nnz = 6, any xs and

       a  = {0, 1, 0, 1, 1, 3}     by columns; 0 where confun gives the derivative
       ha = {1, 2, 1, 2, 1, 3}
       ka = {0,    2,    4,    6}
       bl = {-1e20, -1e20, -1e20,    2, -1e20, -1e20}
       bu = { 1e20,  1e20,  1e20, 1e20,     4,  1e20}

       objfun: *objf = x[0] * x[0];      if (comm->flag == 2) objgrad[0] = 2 * x[0];
       confun: conf[0] = x[0] * x[1];    if (comm->flag == 2) conjac[0] = x[1], conjac[1] = x[0];

   With nonlinear constraints, the calling thread's random numbers (g05.h) start afresh from seed 0.

   Options:
     direction                  Xel_Maximize, or Xel_FeasiblePoint: the point nearest to 0, whatever the objective
     obj_deriv, con_deriv       FALSE: derivatives may be missing, and are estimated by differences
     verify_grad                how closely to look at those that are supplied: along one direction (the default), Xel_CheckObj,
                                Xel_CheckCon or Xel_CheckObjCon for one by one, Xel_NoCheck
     max_sb                     the most variables between their bounds beyond one for each row that holds; 500, or fewer
                                for small problems. It may be as large as n
     major_opt_tol, major_iter_lim, iter_lim
     major_feas_tol             the largest violation of a nonlinear row, relative to 1 + the mean size of x and the rows;
                                so choose units in which these are alike
     hess_storage, hess_update  Xel_HessianFull or Xel_HessianLimited, and after how many changes the Hessian is simplified
     feas_exit                  TRUE: where the optimisation fails, look for a feasible point
     start                      Xel_Warm: from state, lambda, nsb and xs as an earlier run left them
     crash, crash_tol           how the first basis is chosen: Xel_NoCrash takes slacks, which cost an iteration for each
                                equation; the others take columns, those first that have a 3 in state, where the array is
                                yours. With nonlinear constraints and up to 500 rows the default is Xel_NoCrash
     list, print_level, minor_print_level, print_deriv, print_80ch, outfile, crnames, elastic_wt, violation_limit,
     major_step_lim, unbounded_obj, deriv_linesearch, linesearch_tol, f_prec, f_diff_int, c_diff_int, obj_check_start,
     obj_check_stop, con_check_start, con_check_stop, hess_freq, minor_iter_lim, minor_feas_tol, minor_opt_tol,
     scale_opt, scale_tol, part_price, pivot_tol, fcheck, factor_freq, expand_freq, lu_factor_tol, lu_update_tol,
     lu_sing_tol, lu_den_tol, nz_coef, inf_bound, inf_step
   They return iter, major_iter, nf and nf_con (calls of objfun and confun), nsb and the arrays state and lambda, as those
   of e04nkc.

   XE_NONLIN_NOT_FEASIBLE: no point was found that satisfies the constraints; the sum of violations has a minimum at xs. */
XEL_API void e04ugc(Xel_SparseConstraints confun, Xel_Objective objfun, Integer n, Integer m, Integer ncnln,
                    Integer nonln, Integer njnln, Integer iobj, Integer nnz, const double a[], const Integer ha[],
                    const Integer ka[], const double bl[], const double bu[], double xs[], Integer* ninf, double* sinf,
                    double* objf, Xel_Comm* comm, Xel_Optim_Options* options, XelError* fail);
#define xel_opt_nlp_sparse e04ugc

/* ---- Problems from files ----

   Reads a linear program from a text file in the MPS format, as e04nkc takes it. The fields of a line stand in fixed
   columns: a type in column 2, names in 5, 15 and 40, numbers in 25 to 36 and 50 to 61.

       NAME          PLAN
       ROWS                                                             N: the objective; L, G, E: <=, >=, =
        N  COST
        L  HOURS
       COLUMNS
           M1        'MARKER'                 'INTORG'                  from here on, integers (for h02buc),
           CHAIRS    COST               -45   HOURS                3
           M2        'MARKER'                 'INTEND'                  up to here
           TIMBER    COST              -1.5   HOURS              0.1
       RHS                                                              0 where there is none
           RHS       HOURS              160
       BOUNDS                                                           LO, UP, FX, FR, MI, PL, BV, UI; else x >= 0
        UP BND       CHAIRS              40
       ENDATA

     mpsfile    its name; NULL, "" or "stdin" for standard input
     n, m, nnz  return the numbers of columns, rows and elements
     iobj       returns the row that is the objective, from 1; 0 when it has no coefficients and is no row of the matrix
     a, ha, ka  return the elements by columns, their rows (from 1), and the n + 1 starts of the columns
     bl, bu     return the n + m bounds, those of the columns first
     xs         returns the point of the bounds that is nearest to zero, to start from
     options    NULL for the defaults, or: prob_name, obj_name, rhs_name, range_name and bnd_name, which choose among the
                problems, objectives and sets of the file (else the first ones count), col_lo_default and col_up_default
                (0 and 1e20: the bounds of a column without any), infinity, ncol_approx and nrow_approx (expected sizes),
                output_level, list, outfile. Returns the five names and crnames, those of all columns and rows

   A fault in the file is reported with its line; then, as after all errors, nothing is returned. e04myc frees the arrays
   and clears their pointers; e04xzc frees the names. */
XEL_API void e04mzc(const char* mpsfile, Integer* n, Integer* m, Integer* nnz, Integer* iobj, double** a, Integer** ha,
                    Integer** ka, double** bl, double** bu, double** xs, Xel_Optim_Options* options, XelError* fail);
#define xel_opt_sparse_mps_read e04mzc
XEL_API void e04myc(double** a, Integer** ha, Integer** ka, double** bl, double** bu, double** xs);

#ifdef __cplusplus
}
#endif

#endif
