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

/* conf := c(x) and conjac, ncnlin by n, := its Jacobian, for the constraints with needc[i] nonzero. */
typedef void (*Xel_Constraints)(Integer n, Integer ncnlin, const Integer needc[], const double x[], double conf[],
                                double conjac[], Xel_Comm* comm);

/* f := the m residuals at x, and fjac[i * tdfjac + j] := the derivative of f_i by x_j. */
typedef void (*Xel_Residuals)(Integer m, Integer n, const double x[], double f[], double fjac[], Integer tdfjac,
                              Xel_Comm* comm);

/* hx := H x. jthcol is 0, or j from 1 on when x is the j-th unit vector and hx therefore column j of H. h and tdh are
   those given to the solver. */
typedef void (*Xel_HessianProduct)(Integer n, Integer jthcol, const double h[], Integer tdh, const double x[],
                                   double hx[], Xel_Comm* comm);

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
   XE_CYCLING. The Hessian isn't checked for being semidefinite beyond a line of printout. */
XEL_API void e04ncc(Integer m, Integer n, Integer nclin, const double a[], Integer tda, const double bl[],
                    const double bu[], const double cvec[], double b[], double h[], Integer tdh, Integer kx[],
                    double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);

/* ---- Smooth functions with linear and nonlinear constraints ----

   e04ucc minimises F(x), e04unc the sum of squares F(x) = ((y_1 - f_1(x))^2 + ... + (y_m - f_m(x))^2) / 2, subject to
   bl <= (x, A x, c(x)) <= bu: sequential quadratic programming, for up to some hundreds of variables.

     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin + ncnlin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an
                equation
     objfun     F with its gradient, or the f_i with their Jacobian
     confun     c with its Jacobian; not called for ncnlin = 0
     x          in: where to start; out: the solution
     objf, g    return F(x) and its gradient; f, fjac: the f_i and their Jacobian
     options    NULL for the defaults, or these below
     comm       NULL, or what the functions are to receive. A function may set constant derivatives once, while
                comm->first is TRUE: the arrays keep them

   Options:
     obj_deriv, con_deriv  FALSE where objfun or confun leaves derivatives out. They are then estimated by differences,
                           with the intervals f_diff_int and c_diff_int, or computed ones
     verify_grad           the check of the others: along one direction (the default), or one by one for the variables
                           from obj_check_start to obj_check_stop and con_check_start to con_check_stop. Xel_X...: at x
                           instead of the nearest point within the linear constraints
     f_prec                the relative error of F and c
     start                 Xel_Warm: with the working set, the multipliers and the Hessian that an earlier run, with
                           hessian TRUE, left in state, lambda and h
     h_reset_freq          of e04unc: the iterations after which J'J takes the place of the Hessian that updates made;
                           h_unit_init TRUE: not at the start
     optim_tol, lin_feas_tol, nonlin_feas_tol, max_iter, minor_max_iter, step_limit, linesearch_tol, crash_tol,
     inf_bound, inf_step, list, print_level, minor_print_level, print_deriv, outfile, print_fun
   They return iter, nf and the arrays state, lambda (the multipliers), conf = c(x), conjac, and h: with hessian TRUE an
   upper triangle R, where R'R approximates the Hessian of the Lagrangian.

   Warnings leave the last point in x. XW_NOT_CONVERGED: it seems to be a solution, but the last step was a long one, as
   when the first one leads there; or x was the solution from the start. XW_LIN_NOT_FEASIBLE and XW_NONLIN_NOT_FEASIBLE:
   the constraints contradict each other, at least near x. XW_KT_CONDITIONS: no better point was found, though this is
   no solution; often derivatives are wrong. XW_TOO_MANY_ITER. XE_DERIV_ERRORS: the check found wrong derivatives. */
XEL_API void e04ucc(Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda, const double bl[],
                    const double bu[], Xel_Objective objfun, Xel_Constraints confun, double x[], double* objf,
                    double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);

XEL_API void e04unc(Integer m, Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda,
                    const double bl[], const double bu[], const double y[], Xel_Residuals objfun,
                    Xel_Constraints confun, double x[], double* objf, double f[], double fjac[], Integer tdfjac,
                    Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);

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

#ifdef __cplusplus
}
#endif

#endif
