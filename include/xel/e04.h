/* Optimisation: the options record of all solvers, option files, and what a solver reports while it runs.

   Which solver? Those in brackets are for thousands of variables.

   A linear program:                       e04mfc (e04nkc)
   A quadratic program:                    e04nfc (e04nkc)
   Linear least squares with constraints:  e04ncc
   A nonlinear model fitted to data:       e04fcc, with derivatives e04gbc; within limits e04unc
   A smooth function, free or in bounds:   e04jbc, with derivatives e04kbc, second ones e04lbc (e04ugc; free e04dgc)
   A smooth function under constraints:    e04ucc (e04ugc)
   A function that isn't smooth:           e04ccc
   A function of one variable:             e04abc, with its derivative e04bbc */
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
    Integer n_grad_const, n_jac_const;     /* always 0: none of them is taken for constant */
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
    double f;   /* the objective, or the sum of infeasibilities while ninf > 0; in e04nfc until it tells feasible.
                   0 in a major_report and with h02bbc (see obj), e04ccc (see fmin), e04fcc and e04gbc (see fvec) */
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
    Integer *bnd_index, *lin_index; /* which bounds and constraints are in the working set. lambda: in a
                                       multiplier_report theirs, in this order, but e04ncc has those of the bounds in
                                       bnd_lambda; with a solution all, as in options */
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
    char** crnames; /* NULL without names */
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
       ... solve, with &options, and look at fail: the next line sets it anew ...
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
    Integer nf, iter; /* results: evaluations of the objective, iterations. Calls that check derivatives count
                         only with e04ucc, e04ugc and, for the gradient, e04lbc */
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
    Integer tdv; /* of a v of yours: the distance of its rows, at least n */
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
    Boolean mem_set;                 /* a solver allocated arrays */
    Integer nprob, n, nclin, ncnlin; /* option files may hold them; no solver reads them */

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
    Integer sparse_lim1, sparse_lim2, sparse_lim3, sparse_lim4; /* of memory for factors; best left alone. Messages call
                                                                   the first one max_restart */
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
   Refuses unknown solvers (XE_NOT_FUN_NAME) and files that can't be opened. Faults in the file are reported with their
   line, values out of range with their option, which is not set; reading goes on, and fail holds the last one. From
   files, dense solvers refuse a crash_tol of 0 or 1, and e04ucc and e04unc a linesearch_tol of 0: set these in the
   record. A block of another solver before the right one is passed over, but reported, too (XE_INVALID_BEGIN). */
XEL_API void e04xyc(const char* name, const char* optfile, Xel_Optim_Options* options, Boolean print,
                    const char* outfile, XelError* fail);

/* Frees the arrays that solvers allocated in the record: the one named by member ("s", "v", "hesl", "hesd", "state",
   "delta", "ax", "lambda", "conf", "conjac", "h", or "names" for crnames), or all of them for "all" or "". Everything
   else in the record stays. Refuses other names (XE_STR_UNKNOWN); a NULL or uninitialised record is left alone. */
XEL_API void e04xzc(Xel_Optim_Options* options, const char* member, XelError* fail);

/* ---- Options that several solvers share ----

   Each solver names the options that it reads, and explains those of its own. A value out of range is refused, and
   nothing is computed. eps is the machine precision, 1.1e-16; [eps, 1) means eps <= value < 1.

     option            range        default       effect

   Of all solvers; but e04ugc doesn't use print_fun, and e04xac and e04mzc neither that nor print_level:
     list                           TRUE          prints the options in force
     print_level                    Xel_Soln_Iter the solution (Xel_Soln), each iteration (Xel_Iter), both or
                                    Xel_NoPrint; print_deriv governs the check of derivatives
     outfile                        "stdout"      the file that printout is appended to
     print_fun                      NULL          your function, called in place of printout. In its comm iter_report
                                                  announces a step and solution_report the solution (both may be TRUE
                                                  then), with e04ucc and e04unc major_report and nlp_solution_report

   Of those with constraints:
     start                          Xel_Cold      Xel_Warm: begins with what an earlier run left in the record
     inf_bound         > 0          1e20          a bound of this size or more is none: raise it for larger numbers
     inf_step          > 0          1e20          a step of this length means no minimum; by default at least inf_bound
     crash_tol         [0, 1]       0.01          the first working set holds the constraints within this part of a
                                                  bound

   Of those that call your functions:
     f_prec            [eps, 1)     4.4e-15       the relative error of the functions' values: where they round F to
                                                  0.01, set 0.01 / |F|; where they compute in float, 1.2e-7, or
                                                  e04dgc and e04ucc may take many times the calls
     linesearch_tol    [0, 1)       0.9           a step is searched until the slope has fallen to this part
     obj_deriv                      TRUE          FALSE: objfun may leave derivatives out; differences replace them
     con_deriv                      TRUE          the same for confun
     f_diff_int        [eps, 1)     computed      the interval of forward differences, relative to 1 + |x_j|
     c_diff_int        [eps, 1)     computed      that of central differences
     verify_grad                  Xel_SimpleCheck the check of derivatives at the start (below)
     obj_check_start   [1, n]       1             the first variable, from 1, whose derivatives are checked one by one,
     obj_check_stop    [1, n]       n             and the last one
     con_check_start   [1, n]       1             the same for the constraints
     con_check_stop    [1, n]       n             and the last one. For e04ugc n is nonln (obj_) and njnln (con_)
     debug                          FALSE         TRUE: appends a trace to the file XelDebug_file
     debug_iter                     none          which one: 11111 tells all. Of e04dgc the iteration that it begins
                                                  with

   Of the sparse solvers e04nkc and e04ugc. Nonlinear rows change some defaults to those in brackets:
     nsb               >= 0         none          a warm start needs it: as the earlier run returned it
     crnames                        NULL          names of the variables, then the rows, for the printout; 8 characters
                                                  each
     crash_tol         [0, 1)       0.1           smaller parts of a column count as 0 where the first basis is chosen
     scale_tol         (0, 1)       0.9           scaling goes on while a pass leaves less than this part of the spread
     factor_freq       >= 1         100 (50)      the most iterations before the basis is factorised anew
     fcheck            >= 1         60            the iterations after which x is compared with the rows
     lu_factor_tol     >= 1         100 (5)       the largest multiplier in its factors: near 1 most exact, above it
                                                  sparser
     lu_update_tol     >= 1         10 (5)        the same for their updates
     lu_sing_tol       > 0          2e-11         pivots up to this size make a basis singular
     pivot_tol         > 0          2e-11         variables that change by less along a step can't end it

   Derivatives are checked along one direction unless verify_grad is Xel_CheckObj, Xel_CheckCon or Xel_CheckObjCon: then
   one by one those of the objective, of the constraints or of both. Xel_NoCheck leaves the check out. */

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

/* f := the m residuals at x, without derivatives. */
typedef void (*Xel_ResidualValues)(Integer m, Integer n, const double x[], double f[], Xel_Comm* comm);

/* The second derivatives of F at x: hesd := the diagonal, hesl := what is beneath it, row by row. On entry hesd holds
   the gradient. */
typedef void (*Xel_SecondDerivatives)(Integer n, const double x[], double hesl[], double hesd[], Xel_Comm* comm);

/* hx := H x; the elements of hx are 0 before. jthcol is 0, or j from 1 on when x is the j-th unit vector and hx
   therefore column j of H. h and tdh are those given to the solver. */
typedef void (*Xel_HessianProduct)(Integer n, Integer jthcol, const double h[], Integer tdh, const double x[],
                                   double hx[], Xel_Comm* comm);

/* ---- Linear and quadratic programs ----

   e04mfc minimises c'x, e04nfc a quadratic function F(x) as well, subject to bl <= (x, A x) <= bu: active-set methods
   on dense matrices, for up to some hundreds of variables.

       e04mfc   options->prob   Xel_LP (default)   c'x
                                Xel_FP             none: any feasible point will do
       e04nfc   options->prob   Xel_QP2 (default)  c'x + x'H x / 2
                                Xel_QP4            the same with H = R'R
                                Xel_QP1, Xel_QP3   these two without c'x
                                Xel_LP, Xel_FP

     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     cvec       c; NULL only with a prob that has no c'x
     h          the upper triangle of H, or R; only its first options->hrows rows, where the others are zero
     qphess     NULL, or a function that multiplies by H in place of h, which is then just handed on to it
     x          in: where to start; out: the solution
     objf       returns F(x), or the sum of the violations if no point is feasible
     options    NULL for the defaults, or these below. Returns iter, nf (products with H) and the arrays ax = A x,
                lambda (the derivatives of the objective by the bounds) and state, with which a warm start begins (0:
                free; 1, 2: at the lower and the upper bound; 3: an equation; 4: held between its bounds; -2, -1: below
                and above them)
     comm       NULL, or what qphess and print_fun are to receive

   Options, besides the shared ones start, inf_bound, inf_step, crash_tol, debug and debug_iter:

     prob                         Xel_LP, Xel_QP2 what to minimise (above)
     ftol              > 0          1e-8          how far a constraint may be violated (below)
     optim_tol         >= eps       1.7e-13       multipliers of the wrong sign are 0 up to this part of F and its
                                                  gradient
     max_iter          >= 0         5 (n + nclin) the most iterations; by default at least 50
     fcheck            >= 1         50            the iterations after which x is compared with the working set
     reset_ftol        [1, 1e7)     5             those in which violations allowed grow up to ftol, against cycling
     min_infeas                     FALSE         TRUE: without a feasible point, finds the smallest sum of violations

   Of e04nfc alone:
     fmax_iter         >= 0         5 (n + nclin) the most until a point is feasible; max_iter counts from there. With
                                                  Xel_LP and Xel_FP it limits the whole run, and max_iter has no effect
     rank_tol          [0, 1)       1.1e-14       curvature up to this part of the largest is none
     hrows             >= 0         n             the rows of h
     max_df            >= 1         hrows + 1     the most variables that H can leave free at a time; by default at most
                                                  n

   A constraint may be violated by ftol. Unless set, that is 1e-8, or less where numbers are far below 1, so that they
   may have any unit: for a row whose length and bound are, and for all constraints if all bounds are. Where these are 0
   or none, a quadratic objective tells how large x is, unless qphess stands for h. Where a row adds up large terms,
   their rounding errors are no violation. One that you set holds for all rows as it is, also for a small one: to loosen
   a single row, move its bounds apart instead. Columns that are powers of a far-off number, such as a year, are nearly
   alike but for their units: subtract its mean first.

   H may be indefinite: the solution is then one of perhaps many local ones. Warnings leave the last point in x:
   XW_SOLN_NOT_UNIQUE (of a linear program: a solution, perhaps one of many), XW_DEAD_POINT (of a quadratic one: the
   same if H is semidefinite, else perhaps no minimum), XW_NOT_FEASIBLE, XW_TOO_MANY_ITER, XW_OVERFLOW_WARN (a working
   set so ill-conditioned that x may be inaccurate). So do XE_UNBOUNDED, XE_HESS_TOO_BIG (max_df is too small) and
   XE_USER_STOP, when qphess asked for it. */
XEL_API void e04mfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
                    const double cvec[], double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_opt_lp e04mfc
XEL_API void e04nfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
                    const double cvec[], const double h[], Integer tdh, Xel_HessianProduct qphess, double x[],
                    double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_qp e04nfc

/* ---- Linear least squares with linear constraints: an active-set method ----

   Minimises F(x) subject to bl <= (x, A x) <= bu, where options->prob chooses F:

       Xel_LS1 (default)  ||b - H x||^2 / 2        Xel_FP   none: any feasible point will do
       Xel_LS3            the same with R for H    Xel_LP   c'x
                                                   Xel_QP1  x'H x / 2, H positive semidefinite
                                                   Xel_QP3  ||R x||^2 / 2
   Xel_LS2, Xel_LS4, Xel_QP2 and Xel_QP4 add c'x to the one before.

     m          rows of H or R; of a QP's H, which is square: the first m variables have a part in it. m <= n but for
                Xel_LS1 and Xel_LS2. Not used by Xel_FP and Xel_LP. tdh >= n, whatever m
     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     cvec, b, h c, b and H, or the upper triangle of R; NULL where F has no such part. b and h are overwritten: h with
                the factor of the Hessian in the frame of the working set, or with that of the Hessian itself, in the
                order of kx, if options->hessian is TRUE; b with the residual in that frame
     kx         the variables (from 1) that the columns of R belong to; returned for every F, n elements, in another
                order: set it before each call with R
     x          in: where to start; out: the solution
     objf       returns F(x), or the sum of the violations if no point is feasible
     options    NULL for the defaults, or these below. Returns iter and the arrays ax, lambda and state as e04mfc does
     comm       NULL, or what print_fun is to receive

   Options, besides the shared ones start, inf_bound, inf_step and crash_tol, and ftol, max_iter and fmax_iter as for
   the quadratic programs of e04nfc (but with Xel_FP max_iter limits the whole run, and fmax_iter has no effect):

     prob                           Xel_LS1       what to minimise (above)
     rank_tol          (0, 1)       1e-7          what is 0 in the Hessian (below); 1.1e-14 for Xel_LS1, Xel_LS3,
                                                  Xel_QP3
     hessian                        FALSE         TRUE: h returns the factor of the Hessian itself

   Warnings leave the last point in x: XW_SOLN_NOT_UNIQUE (a solution, perhaps one of many), XW_NOT_FEASIBLE,
   XW_TOO_MANY_ITER, XW_OVERFLOW_WARN (a working set so ill-conditioned that x may be inaccurate). So do XE_UNBOUNDED
   and XE_CYCLING. ftol is that of e04mfc; where amounts of a million and more pass through many balances, set it to
   1e-6. The Hessian isn't checked for being semidefinite beyond a line of printout. What a variable adds to it counts
   as 0 where others explain all but a part of rank_tol: where they are that much alike, F may seem unbounded, or x end
   at bounds far from the solution, reported as a success, as with the normal equations of a polynomial. So set it to
   less, such as 1e-14, or give the data themselves (Xel_LS1), which keep twice as many digits as their products. From a
   far-off number whose powers are columns, such as a year, subtract its mean first. */
XEL_API void e04ncc(Integer m, Integer n, Integer nclin, const double a[], Integer tda, const double bl[],
                    const double bu[], const double cvec[], double b[], double h[], Integer tdh, Integer kx[],
                    double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lin_lsq e04ncc

/* ---- Smooth functions with linear and nonlinear constraints ----

   e04ucc minimises F(x), e04unc the sum of squares F(x) = ((y_1 - f_1(x))^2 + ... + (y_m - f_m(x))^2) / 2, subject to
   bl <= (x, A x, c(x)) <= bu: sequential quadratic programming (SQP) with BFGS updates and an augmented Lagrangian, for
   up to some hundreds of variables.

     a          A, nclin by n; not used for nclin = 0
     bl, bu     n + nclin + ncnlin bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an
                equation
     objfun     F with its gradient, or the f_i with their Jacobian. Where comm->resid_index isn't 0, only the f_i of
                that number, from 1, is wanted, as while its derivatives are checked one by one
     confun     c with its Jacobian; not called for ncnlin = 0
     x          in: where to start; out: a solution, perhaps one of many local ones
     objf, g    return F(x) and its gradient; f, fjac: the f_i and their Jacobian
     options    NULL for the defaults, or these below
     comm       NULL, or what the functions are to receive. A function may set constant derivatives once, while
                comm->first is TRUE: the arrays keep them. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   Options, besides the shared ones for constraints and for functions of yours (debug and debug_iter only of e04ucc):

     optim_tol         [f_prec, 1)  3.3e-12       the relative accuracy of F, its root that of x; f_prec^0.8 if you set
                                                  that
     lin_feas_tol      [eps, 1)     1e-8          how far x and A x may be beyond their bounds; unless set, less in rows
                                                  of small numbers, and everywhere if all bounds are small. If these are
                                                  0 or none, and nclin is 0, the start counts instead
     nonlin_feas_tol   [eps, 1)     1e-8          how far c(x) may be, whatever its unit
     max_iter          >= 0         by size       the most iterations: at least 50, and 3 (n + nclin) + 10 ncnlin
     minor_max_iter    >= 0         by size       those of each quadratic program: at least 50, and 3 (n + nclin +
                                                  ncnlin)
     step_limit        > 0          2             how far an iteration's first trial step may go, beside 1 + ||x||
     hessian                        FALSE         TRUE: h returns what a warm start needs
     print_deriv                    Xel_D_Full    printout of the check of derivatives; Xel_D_Sum: less, Xel_D_NoPrint:
                                                  none
     minor_print_level              Xel_NoPrint   what to print of the quadratic programs, as print_level
     minor_debug_iter               none          of e04ucc: as debug_iter, for the quadratic programs

   Of e04unc alone:
     h_reset_freq      > 0          2             the iterations after which J'J replaces the Hessian that updates made;
                                                  with 1 good fits often take fewer, but a few never end
     h_unit_init                    FALSE         TRUE: not at the start

   Where derivatives are left out, an equation among the linear rows must not stand in confun as well, or the run may
   not converge. Finding the intervals of differences takes some calls for each variable, unless f_diff_int and
   c_diff_int are set. The check looks at the nearest point within the linear constraints, or at x for Xel_XSimpleCheck,
   Xel_XCheckObj, Xel_XCheckCon and Xel_XCheckObjCon, and a little around it, also outside the bounds; it leaves out
   constant elements of a Jacobian that are set once. Derivatives that are a tenth off are only noted in the printout.

   A warm start takes the working set, the multipliers and the Hessian that an earlier run, with hessian TRUE, left in
   state, lambda and h. It must have been of the same size (XE_ARRAY_CONS).

   x is first brought within its bounds and the linear constraints, and onto bounds nearby (crash_tol) unless F is more
   than a tenth lower beside them. If the functions have no value there, as log x at 0, or no finite slope, as sqrt x,
   the run tries another start: your x, with 1 for each 0 (-1 if bu is 0), times the factor that leads to a constraint.
   So it does, without nonlinear constraints, where the linear ones moved x to a point at which F is flat, or crash_tol
   onto bounds from which it can't fall; and where nonlinear constraints without a slope are violated and F can't fall,
   as for a tin of radius 0. Else x is taken as it is: give each x_j the sign that you expect, begin products and
   squares, as of a radius, away from 0 and, without derivatives, x off bounds where a slope is infinite. If variables
   end on bounds where F has no slope, as at height 0, the run goes on where F is clearly lower a hundredth of the way
   back to their start and constraints hold. Nonlinear constraints may be violated on the way: where the functions have
   no value then, as for a stock below zero, return NaN, and a shorter step is tried. Where a constraint is a product,
   as a volume is, give derivatives, or the run may end where the constraint is violated and its gradient is 0.

   With e04ugc, too: from a start on a line of symmetry, as straight through the middle of an obstacle, a run may end at
   a saddle, with success; begin a little beside it. From unknowns far off 0, such as map coordinates, subtract an
   offset. Leave out nonlinear equations that follow from others, as the fourth right angle of a rectangle does. Keep x
   on the right side of a pole, as 1 / (x - 2) has at 2, by a bound or a linear row, not a nonlinear one. Where all rows
   hold at ones, the other start stays there: begin with amounts of the right size. For the limits of a parameter under
   a likelihood bound all variables to some five standard errors around their estimates (far bounds are worse than
   none), and begin a little beside these.

   Where rows hold x_j at the end of a root, as what an empty store releases, its infinite slope ends the run: set
   obj_deriv to FALSE, and differences replace what isn't finite. By an x_j whose bounds are equal such derivatives
   count as 0, and its lambda tells nothing.

   The record returns iter, nf and the arrays state and lambda (as those of e04mfc), conf = c(x), conjac, and h: with
   hessian TRUE an upper triangle R, where R'R approximates the Hessian of the Lagrangian.

   F and the x_j may have any units; but beside nonlinear constraints multiply an F below 1e-3, or the run may take too
   many iterations. The tolerances of these constraints are absolute, but no closer than the last digits of x allow.
   Only where F is below 1e-10 everywhere, as with residuals of some millionths, or 0 at the start and below 1e-6
   elsewhere, any point may count as a solution: multiply F, or the f_i and y, by a million then. Where derivatives are
   left out, F must show how it changes over some 1e-8 |x_j|: count seconds from today, not from 1970, and set f_prec =
   1e-7 where your functions compute in float. Where sizes of the x_j differ by more than four powers of ten, the
   quadratic programs are printed in units of their own. Parameters of e04unc that the data don't tell apart return as
   one of many solutions, with success; without derivatives they may be huge. Bound them, or fix one; keep an
   autocorrelation within 0.99, as with 1 a level has no effect. Where the f_i are flat beyond some value of a
   parameter, as for a variogram's range below the first distance, set step_limit = 0.5. Begin a free final time too
   long rather than too short.

   Warnings leave the last point in x. XW_NOT_CONVERGED: x seems to be a solution, but no small step confirms that.
   Mostly it is one: where it was the start, where the last step led right there, as often with quadratic functions or
   where as many limits hold as there are variables, or where constraints depend on each other. Without derivatives
   optim_tol = 1e-8 spares most of these warnings; x keeps some four digits. Without an error record the program ends
   there all the same. XW_LIN_NOT_FEASIBLE (objf isn't set) and XW_NONLIN_NOT_FEASIBLE: the constraints
   contradict each other, at least near x. XW_KT_CONDITIONS: no better point was found, though this is no solution to
   the accuracy asked for; often derivatives are wrong, nonlinear constraints contradict each other or count in units as
   small as pascals, or F has no minimum. XW_TOO_MANY_ITER: raise max_iter and go on from x; fits may take more than a
   hundred. XE_DERIV_ERRORS: the check found wrong derivatives, or functions without a value. XE_USER_STOP: x is the
   last point tried, but the other results belong to an earlier one. */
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
     hess                   returns the Hessian, n by n; tdh >= n also for the diagonal
     deriv_info             returns, for each variable, Xel_Deriv_OK or what made its interval hard to find
     options                NULL for the defaults, or these below. Returns f_prec_used and nf
     comm                   NULL, or what objfun is to receive

   Options, besides list and outfile:

     deriv_want                 Xel_Grad_HessFull what to estimate (above)
     f_prec            > 0          4.4e-15       the relative error of F; outside [eps, 1) it is the default
     use_hfwd_init                  FALSE         TRUE: h_forward holds first intervals
     print_deriv                    Xel_D_Print   prints the estimates; Xel_D_Dbg: more, Xel_D_NoPrint: nothing

   Where F comes from differential equations, solve them with a tolerance of 1e-12 and set f_prec to 1e-8, or standard
   errors from the Hessian may be off by any factor, unnoticed.

   The warning XW_DERIV_INFO says that some element of deriv_info isn't Xel_Deriv_OK, as with constant and linear
   functions, and always at a minimum, where the gradient is 0. With a gradient of yours take Xel_HessFull there: 7
   digits are right, and it only warns where F is quadratic in a variable. From values alone, standard errors may be off
   by a tenth, or by far more where a slope over years or kelvins is fitted: count these from their mean. */
XEL_API void e04xac(Integer n, double x[], Xel_Objective objfun, double* objf, double g[], double h_forward[],
                    double h_central[], double hess[], Integer tdh, Xel_DerivResult deriv_info[],
                    Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_estimate_deriv e04xac

/* ---- Sums of squares: the Gauss-Newton method ----

   A minimum of F(x) = f_1(x)^2 + ... + f_m(x)^2, m >= n. e04fcc needs the values of the f_i alone, e04gbc also their
   derivatives: with them it takes fewer evaluations and gets nearer to the solution. For parameters that can't be
   negative take e04unc with bounds, or the search may end beyond a pole of the f_i, with success. Where the f_i have no
   value at a trial point, return NaN: a shorter step is tried.

     lsqfun     the f_i, with their Jacobian for e04gbc as comm->flag says: 0 only the f_i are wanted, 1 only the
                Jacobian, 2 both
     x          in: where to start; out: the solution
     fsumsq     returns F(x)
     fvec       returns the f_i, m elements
     fjac       returns the Jacobian, m by n with rows tdfjac apart; that of e04fcc is estimated by differences
     options    NULL for the defaults, or these below. Returns iter, nf, grade and the arrays s and v, the singular
                values of the Jacobian (0 where its columns cancel each other but for errors) and, in its columns, its
                right singular vectors. Where the x_j differ so much in size that these lose half their digits, s and v
                are those that e04ycc needs: v diag(1 / s^2) v' is the inverse of J'J
     comm       NULL, or what the functions are to receive. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   Options:

     optim_tol         [10 eps, 1)  1e-8          the relative accuracy of x
     max_iter          >= 0         5 n           the most iterations; by default at least 50
     step_max          >= optim_tol 1e5           the longest step (below)
     linesearch_tol    [0, 1)       0.5           how closely each step is searched for (below)

   Of e04gbc alone:
     minlin                         Xel_Lin_Deriv Xel_Lin_NoDeriv: searches steps without the Jacobian, where it is
                                    costly
     deriv_check                    TRUE          whether to check the Jacobian at the start (below)

   linesearch_tol near 1 suits f_i that are costly. By default it is 0.9 for e04gbc with Xel_Lin_Deriv, and 0 for n = 1.

   The x_j and the f_i may be tiny or huge numbers. Each x_j counts in a unit near its size at the start, so begin with
   the right power of ten. In one iteration x moves by step_max at most, by default in these units. One that you set is
   a length in yours; a run that it holds back ends with a warning.

   For a exp(-b t) + c count t from 0, and begin with b = 3 / (last t), c = last y, a = first y - c. Where y grows
   faster and faster, begin with b = -3 / (last t), c = first y, a = (last y - c) / 20. A run that gets lost begins once
   more from your x, with shorter steps, and goes on from the better end: the F that it prints may rise on the way.

   Here and by e04unc fit log A, not A, in A x^b and A exp(-E / (R T)), and where a wave's period is fitted, too, a
   cosine and a sine that begin at 0, not a phase: else many runs end early or elsewhere. Terms that could be exchanged,
   as in a exp(-b t) + c exp(-d t), need a different b and d to begin with.

   e04gbc checks the Jacobian at the start. The check can refuse one that is right where F curves a lot: then set
   options->deriv_check to FALSE. It ends with XE_DERIV_ERRORS, too, where the f_i have no value.

   e04fcc looks at differences over 1e-8 of such a unit, over 3e-4 where the f_i have few digits, as in single
   precision, and over more if another x_j is as large as a date may be: an x_j for which the f_i don't change over that
   stays where it is. Parameters that depend on each other, as a and b in (a + b) exp(-c t), may return as huge numbers.
   Both end with success, and only e04ycc warns of them.

   Warnings leave the best point in x. XW_COND_MIN: no lower point was found, though the conditions of a minimum don't
   hold to the accuracy asked for. x may be the solution none the less. It comes as well where f has errors, as in
   single precision or of differential equations that it solves: take d02pcc for these. With d02ejc, which stiff ones
   need, it may come at any tol: if x is poor, take e04unc, with f_prec = 10 tol and a tol of 1e-7 or less.
   XW_TOO_MANY_ITER: call again from x. XE_SVD_FAIL: the Jacobian isn't finite. XE_USER_STOP: fsumsq isn't set, and fvec
   may belong to another point than x. */
XEL_API void e04fcc(Integer m, Integer n, Xel_ResidualValues lsqfun, double x[], double* fsumsq, double fvec[],
                    double fjac[], Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lsq_noderiv e04fcc
XEL_API void e04gbc(Integer m, Integer n, Xel_Residuals lsqfun, double x[], double* fsumsq, double fvec[],
                    double fjac[], Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail);
#define xel_opt_lsq_deriv e04gbc

/* The covariances of the parameters that e04fcc or e04gbc has just fitted, with its options record. They hold as far as
   the f_i are nearly linear around the solution. After a fit by e04unc whose x lies on no bound, call e04fcc from there
   first.

     job        0: the variances of all parameters are returned in cj; j from 1 to n: column j of the covariance matrix;
                -1: the whole matrix takes the place of options->v, which can't be used again then
     fsumsq     F(x), as returned by the fit. The covariances are proportional to fsumsq / (m - n), which estimates the
                variance of the f_i. For residuals divided by known standard deviations that is 1: pass fsumsq = 1 and m
                = n + 1. With m = n all are 0

   The warning XW_LIN_DEPEND says that the parameters depend on each other: only errnum combinations are determined.
   After e04fcc that may pass unnoticed; e04gbc tells all. */
XEL_API void e04ycc(Integer job, Integer m, Integer n, double fsumsq, double cj[], Xel_Optim_Options* options,
                    XelError* fail);

/* ---- Smooth functions without constraints: conjugate gradients (e04dgc), Nelder-Mead simplex (e04ccc) ----

   A minimum of F(x). e04dgc uses the gradient, and storage for some vectors only: for many variables, up to hundreds of
   thousands. e04ccc uses values alone and no derivative at all: for a few variables and functions that aren't smooth.

     objfun     F, for e04dgc with its gradient
     x          in: where to start, best with the signs that you expect; out: the solution
     objf, g    return F(x) and its gradient
     comm       NULL, or what the functions are to receive. print_fun can end a run of e04dgc, too, by a negative flag
                in the report of a step; in the first and the last report, and with e04ccc, that has no effect

   Options of e04dgc, besides the shared ones f_prec, linesearch_tol, verify_grad (of the objective), obj_check_start,
   obj_check_stop (out of range, these have no effect), debug and debug_iter. It returns iter and nf:

     optim_tol         [f_prec, 1)  3.3e-12       the relative accuracy of F, its root that of x; f_prec^0.8 if you set
                                                  that
     max_iter          >= 0         5 n           the most iterations; by default at least 50
     f_est                          none          an estimate of F at the solution, for the first step
     max_line_step     > 0          1e10          the longest step; by default in units that e04dgc chooses (below)
     print_gcheck                   TRUE          prints the check of the gradient

   Options of e04ccc, which returns iter and nf:

     optim_tol         >= eps       1e-8          the spread of values at which to stop (below)
     max_iter          > 0          100 n         the evaluations after which to end; by default at least 1500

   e04dgc chooses units in which F and each x_j are of order 1 at the start. For e04ccc choose such units yourself, or,
   unless F is below 1e-10, set optim_tol to a millionth of the F that you expect: it is absolute, and of a function
   that is tiny everywhere each point may count as a minimum. Where F is noisy, set it to half the standard deviation of
   the noise, or the run goes on to max_iter; objf is a lucky value then. Where x has limits, take e04ucc, or else add
   100 F0 d^2, where F0 is the F that you expect and d the violation as a part of the limit; a constant misleads. Return
   NaN where x means nothing, as a negative radius.

   Warnings leave the best point in x. XW_NO_IMPROVEMENT: no lower point was found. Where the gradient is tiny, x is the
   solution, as when a single step has led there. XW_COND_MIN: F is lower nearby, but the search can't get there.
   XW_STEP_BOUND_TOO_SMALL: max_line_step. XW_TOO_MANY_ITER. XE_GRAD_TOO_SMALL: the gradient at the start is zero, so
   that x may be the solution already. XE_DERIV_ERRORS: the gradient is wrong, or F has no value there.
   XE_USER_STOP: where objfun stopped e04dgc, x is the last point tried, but objf and g belong to an earlier one. */
XEL_API void e04ccc(Integer n, Xel_ObjectiveValue objfun, double x[], double* objf, Xel_Optim_Options* options,
                    Xel_Comm* comm, XelError* fail);
#define xel_opt_simplex e04ccc
XEL_API void e04dgc(Integer n, Xel_Objective objfun, double x[], double* objf, double g[], Xel_Optim_Options* options,
                    Xel_Comm* comm, XelError* fail);
#define xel_opt_conj_grad e04dgc

/* ---- Smooth functions of variables with simple bounds: quasi-Newton (BFGS), modified Newton (e04lbc) ----

   A minimum of F(x) subject to bl <= x <= bu. e04lbc uses first and second derivatives, e04kbc first ones, e04jbc none.

     objfun     F, with its gradient where comm->flag is 2. e04jbc doesn't use g
     hessfun    the second derivatives
     bound      Xel_Bounds       bl and bu hold a bound for each variable; -1e10 and 1e10 are none, equal ones fix it
                Xel_BoundsZero   x >= 0
                Xel_BoundsEqual  bl[0] and bu[0] hold for all variables
                Xel_NoBounds     none. In these three cases bl and bu, n elements each, are set accordingly; here they
                                 may also be NULL
                Xel_NoBounds_One_Call  none, for an e04jbc whose objfun has many values at a time: when comm->flag is
                                 3, it replaces each step g[j] by F at x with x[j] + g[j] in place of x[j]
     x          in: where to start; out: the solution
     objf, g    return F(x) and its gradient
     options    NULL for the defaults, or these below. Returns iter, nf (of e04jbc without the calls that choose
                intervals) and the arrays state (above 0: free; -1 and -2: at the upper and the lower bound; -3: fixed),
                hesl and hesd (the factors L and D of an estimate L D L' of the Hessian over the free variables; for
                standard errors take e04xac's)
     comm       NULL, or what the functions are to receive. print_fun can't end a run: a negative flag that it leaves
                there has no effect

   Options:

     optim_tol         [eps, 1)     1e-7          the relative accuracy of x
     max_iter          >= 0         50 n          the most iterations; by default at least 50
     step_max          >= optim_tol 1e5           the longest step; by default in units that the solver chooses (below)
     linesearch_tol    [0, 1)       0.9           how closely each step is searched for; 0.5 without gradients, 0 for n
                                                  = 1
     deriv_check                    TRUE          of e04kbc, e04lbc: checks the derivatives at the start
     minlin                         Xel_Lin_Deriv of e04kbc: Xel_Lin_NoDeriv searches steps without gradients
     f_est                          none          of e04jbc, e04kbc: an estimate of F at the solution, for the first
                                                  step
     local_search                   TRUE          of e04jbc, e04kbc: looks around the solution, which may be a saddle
                                                  point
     init_state                     Xel_Init_None of e04jbc, e04kbc: what they begin with (below)

   The solvers choose units in which F and each x_j are of order 1 at the start. For an x_j next to 0 there, or as
   large as a date may be, they have to guess, by how much F changes along it: subtract nothing from F that leaves it
   nearly 0 there, or a wrong success may follow. Variables that could be exchanged, such as the means of a mixture,
   need different values at the start: from equal ones a saddle point may pass for a minimum.

   e04lbc and e04kbc check the derivatives at the start, unless options->deriv_check is FALSE, and e04jbc begins there.
   Only then does x move within its bounds: start within them where F has no value outside. The differences of e04jbc
   may leave them a little all the same, and where F has seven digits or fewer by up to half the size of x_j. Where it is
   rounded to five or fewer, let options->delta hold n intervals for them: a hundredth of the size of each x_j.

   e04jbc and e04kbc can go on from an earlier run with the same record and n, which is quick where F or the bounds have
   changed a little. Set options->init_state to

       Xel_Init_H_S    to begin with the Hessian and the states that it left in hesl, hesd and state
       Xel_Init_All    to use objf and g as well, which must then be those of F at x
       Xel_Init_F_G_H  (e04kbc) to use objf, g and a diagonal Hessian of yours in hesd

   Warnings leave the best point in x. XW_COND_MIN: no lower point was found, though the conditions of a minimum don't
   hold to the accuracy asked for, or F or its gradient has no value there. Where these have none at a bound, x may end
   beside it. x may be the solution none the less. XW_LAGRANGE_MULT_ZERO: x is a solution as far as can be told, but F
   hardly changes when some of the variables leave their bounds. XW_LOCAL_SEARCH: F doesn't change at all around x, or
   has no value there. XW_TOO_MANY_ITER. XE_CANCEL_ERR: e04jbc finds no value of F at the start. XE_DERIV_ERRORS: the
   check found wrong derivatives, or no value there. */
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
     hesd       returns estimates of the second derivatives, all above 0, n elements
     objf, g    return F(x) and its gradient by central differences

   e04jbc calls it by itself, unless options->delta is given. XE_CANCEL_ERR: rounding errors make up too much of the
   gradient, as where it vanishes. */
XEL_API void e04hbc(Integer n, Xel_Objective objfun, double x[], double delta[], double hesd[], double* objf,
                    double g[], Xel_Comm* comm, XelError* fail);

/* ---- Checks of derivatives ----

   They compare a caller's derivatives at x with differences: e04yac the Jacobian of a sum of squares, e04hcc the
   gradient of a function, e04hdc its second derivatives. XE_DERIV_ERRORS: these disagree, most often because there is a
   mistake in the formulas; choose an x without zeros and ones, where that shows, in units that leave no x_j next to 0
   beside the others: there, one forgotten or swapped may pass. At a perfect fit the gradient of a sum of squares is 0
   whatever its formula. Set comm->first to TRUE for functions that set constant derivatives only then. All that was
   evaluated at x is returned. */
XEL_API void e04yac(Integer m, Integer n, Xel_Residuals lsqfun, const double x[], double fvec[], double fjac[],
                    Integer tdfjac, Xel_Comm* comm, XelError* fail);
XEL_API void e04hcc(Integer n, Xel_Objective objfun, const double x[], double* objf, double g[], Xel_Comm* comm,
                    XelError* fail);
XEL_API void e04hdc(Integer n, Xel_Objective objfun, Xel_SecondDerivatives hessfun, const double x[], double g[],
                    double hesl[], double hesd[], Xel_Comm* comm, XelError* fail);

/* ---- Functions of one variable: safeguarded polynomial interpolation ---- */

/* *fc := f(xc), and *gc := f'(xc). flag in comm has no meaning here. */
typedef void (*Xel_LineFunction)(double xc, double* fc, Xel_Comm* comm);
typedef void (*Xel_LineFunctionWithSlope)(double xc, double* fc, double* gc, Xel_Comm* comm);

/* The minimum of a function on an interval, one of them if there are several; e04bbc uses derivatives. Where one is
   exactly 0, it also looks beside that point, which may be a maximum.

     e1, e2     relative and absolute accuracy of x. One below the machine precision stands for 1e-8 of the interval's
                length, or of x and of 1 where these are less
     a, b       the interval; return what is left of it, so set them before each call
     max_fun    the most evaluations, at least 3, for e04bbc 2
     x, f, g    return the minimum with its value and slope
     comm       NULL, or what funct is to receive

   After the warning XW_MAX_FUN these are the best so far. XW_COND_MIN: the function has no finite value where it was
   evaluated. */
XEL_API void e04abc(Xel_LineFunction funct, double e1, double e2, double* a, double* b, Integer max_fun, double* x,
                    double* f, Xel_Comm* comm, XelError* fail);
XEL_API void e04bbc(Xel_LineFunctionWithSlope funct, double e1, double e2, double* a, double* b, Integer max_fun,
                    double* x, double* f, double* g, Xel_Comm* comm, XelError* fail);

/* ---- Sparse linear and convex quadratic programs: simplex method, reduced gradients ---- */

/* hx := H x, for the first ncolh variables; x may be beyond its bounds, and hx isn't cleared. comm->first is TRUE
   at the first call of a run; comm->flag is the caller's own, and can't stop it. */
typedef void (*Xel_SparseHessian)(Integer ncolh, const double x[], double hx[], Xel_Comm* comm);

/* Minimises c'x + x'H x / 2 subject to bl <= (x, A x) <= bu, for thousands of variables and rows. Without H this is a
   linear program, without c either the search for a feasible point.

     n, m, nnz  variables, rows of A, elements of A: 1 at least, if only a row without bounds that has an element 0
     iobj       the row of A, from 1, that holds c; its bounds must be infinite, its lambda is -1. 0: there is none
     ncolh      the variables that H concerns, the first ones; 0: none
     qphx       multiplies by H, which must be positive semidefinite; NULL for ncolh = 0
     a, ha, ka  A by columns: column j has the elements a[k] in the rows ha[k], from 1, for ka[j] <= k < ka[j+1]
     bl, bu     n + m bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an equation
     xs         n + m elements. in: where to start, a point that satisfies the constraints or lies near the solution if
                there is one; out: x, then A x
     ninf, sinf return how many of xs are beyond their bounds, and the sum of that; 0 at a solution
     obj        returns the objective
     options    NULL for the defaults, or these below
     comm       NULL, or what qphx and print_fun are to receive

   For example, x[0]^2 + x[0] x[1] + x[1]^2 - x[0] is minimised subject to x[0] + x[1] >= 2 and x >= 0 with n = 2, m =
   2, nnz = 3, iobj = 2, ncolh = 2, any xs and

       a  = {1, -1, 1}       by columns
       ha = {1,  2, 1}
       ka = {0,     2, 3}
       bl = {   0,    0,    2, -1e20}
       bu = {1e20, 1e20, 1e20,  1e20}

       qphx: hx[0] = 2 * x[0] + x[1];  hx[1] = x[0] + 2 * x[1];

   A least-squares problem |C x - y|^2 / 2 has H = C'C and c = -C'y: qphx multiplies by C, then by C'.

   Options, besides the shared ones start, inf_bound, inf_step and those of the sparse solvers:

     minimize                       TRUE          FALSE: maximises; H must be negative semidefinite then
     max_sb            >= 1         ncolh + 1     the most superbasic variables (below); by default at most n
     ftol              >= eps       1e-6          how far x and the rows may be beyond their bounds, in the scaled
                                                  program
     optim_tol         >= eps       1e-6          reduced costs up to this size, relative to the multipliers, count as 0
                                                  there
     max_iter          >= 0         5 (n + m)     the most iterations; by default at least 50
     scale                         Xel_ExtraScale Xel_NoScale: leaves rows and columns as they are
     crash                         Xel_CrashTwice how the first basis is chosen (below)
     reset_ftol        [1, 1e7)     10000         the iterations after which violations allowed against cycling end
     partial_price     >= 1         10            the sections of columns that are searched in turn for the next one
     prob_name                      ""            names for the printout, up to 8 characters: of the program,
     obj_name                       ""            its objective,
     rhs_name                       ""            right sides,
     range_name                     ""            ranges
     bnd_name                       ""            and bounds, as e04mzc returns them

   ftol and optim_tol apply to the scaled program, where amounts and costs are about 1: so units don't matter, unless
   scale is Xel_NoScale.

   Superbasic variables are those between their bounds beyond one for each row that holds. A quadratic program needs one
   for each dimension in which its solution is determined by H alone.

   The first basis consists of columns that make it nearly triangular, with Xel_NoCrash of slacks. If neither crash nor
   crash_tol nor state is yours, a large linear program is left to the dual method, which needs no such start and is
   usually faster. A warm start takes state, xs and nsb as an earlier run left them, for a program of the same size.

   The record returns iter, nf (calls of qphx), nsb and the arrays state and lambda, n + m elements each. state: 0 and 1
   at the lower and upper bound, 2 superbasic, 3 basic. lambda: the derivatives of the objective by the bounds.

   Warnings leave the last point in xs. XW_SOLN_NOT_UNIQUE: the objective has its minimum elsewhere, too.
   XW_NOT_FEASIBLE: the constraints contradict each other; at xs the sum of violations is least in the scaled program,
   or that of the equations alone where these do so. XW_TOO_MANY_ITER: go on with start = Xel_Warm, or raise max_iter,
   which is 5 (n + m), or 50 if that is more. XE_HESS_TOO_BIG: raise max_sb. XE_UNBOUNDED: the objective has no minimum.
   XE_HESS_INDEF: H isn't semidefinite. XE_BASIS_ILL_COND: a or H x isn't finite, or rows that must hold depend on each
   other but for rounding. A success doesn't mean that there is no other solution. */
XEL_API void e04nkc(Integer n, Integer m, Integer nnz, Integer iobj, Integer ncolh, Xel_SparseHessian qphx,
                    const double a[], const Integer ha[], const Integer ka[], const double bl[], const double bu[],
                    double xs[], Integer* ninf, double* sinf, double* obj, Xel_Optim_Options* options, Xel_Comm* comm,
                    XelError* fail);
#define xel_opt_sparse_convex_qp e04nkc

/* ---- Sparse nonlinear programs: sequential quadratic programming ---- */

/* conf := what the first ncnln rows owe to x, the first njnln variables. conjac := the nnzjac derivatives where
   comm->flag is 2: column by column, in each the rows in the order of ha. */
typedef void (*Xel_SparseConstraints)(Integer ncnln, Integer njnln, Integer nnzjac, const double x[], double conf[],
                                      double conjac[], Xel_Comm* comm);

/* Minimises F(x) + c'x subject to bl <= (x, f(x) + A x) <= bu, for thousands of variables and rows. F and f are smooth,
   and concern the first variables and the first rows only. So put curved variables first and linear ones behind:
   declared as nonlinear, these make it up to ten times slower.

     confun, objfun  give f and F; NULL where ncnln or nonln is 0. With comm->flag = -1 they say that they aren't
                     defined at x, so that a shorter step is tried; any other negative value stops the run. They are
                     only called for x within its bounds and on the linear rows, but for differences
     n, m, nnz       variables, rows, elements of A
     ncnln, njnln    rows with a nonlinear part, and the variables that it concerns; both may be 0. What these variables
                     add to these rows is all part of f, linear terms, too
     nonln           variables of F
     iobj            the row of A, from 1, that holds c; its bounds must be infinite. 0: there is none, as usual. -1:
                     there is no row at all, and the first one, which has no bounds and only elements 0, stands in
     a, ha, ka       A by columns, as e04nkc takes it. In the first njnln columns the elements of the first ncnln rows
                     stand for the derivatives of f, and come first; their values in a count only where confun leaves
                     them unset though options->con_deriv is TRUE
     bl, bu          n + m bounds, those of x first; -1e20 and 1e20 (options->inf_bound) are none, equal ones an
                     equation
     xs              n + m elements. in: where to start. Linear rows that don't hold there move x so that the sum of all
                     changes is least, often to corners. If F or f has no value or finite slope there, or F, without f
                     and c'x, has become flat, the run tries another start: your x, with 1 for each 0 (-1 if bu is 0),
                     times the factor that brings it onto one of the rows. Begin on them where f is flat at 0.
                     out: x, then the values of the rows
     ninf, sinf      return how many rows are beyond their bounds, and the sum of that; 0 at a solution
     objf            returns the objective
     comm            NULL, or what the functions are to receive
     options         NULL for the defaults, or these below

   For example, x[0]^2 + 3 x[2] is minimised subject to x[0] x[1] + x[2] >= 2, x[0] + x[1] <= 4, x[0] >= 0, x[1] >= 1
   and x[2] >= 0 with n = 3, m = 3, ncnln = 1, nonln = 1, njnln = 2, iobj = 3, nnz = 6, any xs and

       a  = {0, 1, 0, 1, 1, 3}     by columns; 0 where confun gives the derivative
       ha = {1, 2, 1, 2, 1, 3}
       ka = {0,    2,    4,    6}
       bl = {   0,    1,    0,    2, -1e20, -1e20}
       bu = {1e20, 1e20, 1e20, 1e20,     4,  1e20}

       objfun: *objf = x[0] * x[0];      if (comm->flag == 2) objgrad[0] = 2 * x[0];
       confun: conf[0] = x[0] * x[1];    if (comm->flag == 2) conjac[0] = x[1], conjac[1] = x[0];

   Options, besides the shared ones start, inf_bound, inf_step, those for functions of yours (but debug and debug_iter)
   and those of the sparse solvers. By default f_prec is 1.7e-13, f_diff_int its square root and c_diff_int its cube
   root. fcheck and factor_freq may be 0, for never:

     direction                      Xel_Minimize  Xel_Maximize, or Xel_FeasiblePoint: whatever F, the one whose first
                                                  njnln variables are nearest to 0; the others may be anywhere.
                                                  If the way there ends beside the rows, any point near the start, or
                                                  near the other one (xs)
     major_opt_tol     > 0          1e-8          how far the KKT conditions of a minimum may be missed (below)
     major_feas_tol    > eps        1e-8          how far a nonlinear row may be violated (below)
     major_iter_lim    >= 0         1000          the most steps: each takes a quadratic program and a search
     minor_iter_lim    >= 0         500           the most iterations of one program, from a feasible point on
     iter_lim          > 0          10000         the most of all programs together; a trajectory of hundreds of
                                                  points or ten thousand variables may take more: set 1000000
     max_sb            > 0          by size       the most superbasic variables (below)
     major_step_lim    > 0          2             the most that a step may change x, relative to 1 + its mean size
     unbounded_obj     > 0          1e15          an objective this far below 0 (above, for Xel_Maximize) shows that
                                                  there is no optimum; so does a tenth of it where a run finds none
     violation_limit   > 0          10            the most that a step may violate nonlinear rows, unless a tenth of the
                                                  largest row's terms so far, or ten times the violation at the start,
                                                  is more
     elastic_wt        > 0          1 (100)       the price of violations, beside the gradient, where they are needed
     feas_exit                      FALSE         TRUE: where the optimisation ends without a feasible point, looks
                                                  for one; success may then mean no more than that
     deriv_linesearch               TRUE          FALSE: steps are searched for with values alone
     hess_storage                   by size       Xel_HessianFull up to 74 nonlinear variables, then Xel_HessianLimited
                                                  (limited-memory BFGS)
     hess_update       >= 0         20            the newest steps that a limited model of the Hessian remembers, at
                                                  most 100; those after which a full one is simplified, and twice as
                                                  many each time, with nonlinear rows up to two for each variable
     hess_freq         > 0          never         those after which either is simplified once more, a single time; a
                                                  limited one only where they are no more than hess_update
     crash                          by size       how the first basis is chosen (below)
     scale_opt         0, 1, 2      2 (1)         what is scaled: nothing, the linear rows and variables, or all
     minor_feas_tol    > eps        1e-8          how far x and linear rows may be beyond their bounds, when scaled
     minor_opt_tol     > 0          1e-8          the accuracy of the quadratic programs
     expand_freq       >= 0         10000         as reset_ftol of e04nkc
     part_price        > 0          10 (1)        as partial_price of e04nkc
     lu_den_tol        >= 0         0.6           the density from which on the rest of a basis is factorised as a full
                                                  matrix
     nz_coef           >= 1         5             the first memory for factors, in elements of a typical basis
     print_deriv                    Xel_D_Print   Xel_D_NoPrint: no printout of the check of derivatives
     minor_print_level              Xel_NoPrint   Xel_Iter: prints the iterations of the quadratic programs
     print_80ch                     TRUE          FALSE: prints longer lines, which tell more

   A violation is relative to 1 + the size of the row's terms, or 1 + the mean size of x and the rows if that is less. A
   slope that remains at a minimum counts for as far as the variable is from 0, relative to 1 + the size of the
   multipliers: where these are large, a run with major_opt_tol = 1e-3 may end well before the minimum. Units are chosen
   for this by what the start shows: variables that begin beyond 2000 are counted in larger ones, and smaller ones serve
   nonlinear ones that must stay below 0.001 or count at such a size already, and rows and objectives that are as small.
   Intervals for differences follow these units, and without nonlinear rows also the sizes of variables below 1, down to
   1e-7: count smaller ones, as the saturation current of a diode, in other units, or take their logarithm. Where the
   point found would get quite others, where they hid a slope or no step is better, another pass goes on from there, and
   up to four more as long as each ends lower. So begin with values of the right size rather than 0 or 1 where your
   units are very small or large, as watts are for a network, or set scale_opt = 2. Where curved equations mix units, as
   for an orbit in km and km/s, the run may fail or end at a worse solution than there is: choose units in which
   variables and rows are about 1.

   Where F or a row is a product, as a volume is, begin away from 0: it has no slope there. Give the factors of powers,
   as in k^0.5 l^0.4, lower bounds such as 1e-3: no slope leads back from where all are 0, and the run may end there
   with success. Where your functions compute in float, set f_prec = 1e-7 and major_opt_tol = 1e-5: else most runs end
   at the solution with XE_NO_IMPROVE or XE_NOT_REQUIRED_ACC.

   Where no pass ends within the nonlinear rows, there may be a solution elsewhere: more of them look for any feasible
   point, from your start or the other one (xs), and then for the minimum, from there or else from your start. From your
   start they also begin anew where the rows hold, but no better point is found, or F is worse than there and flat, as
   the volume of a box without a floor.

   Superbasic variables are those between their bounds beyond one for each row that holds; by default there may be one
   more than the variables of the functions. Where there is no room for more, steps gain less, and the run ends after 20
   of them in succession.

   Xel_NoCrash begins with slacks, which cost an iteration for each equation. Xel_CrashOnce, Xel_CrashTwice and
   Xel_CrashThreeTimes begin with columns, those first that have a 3 in state, where the array is yours. The default is
   Xel_NoCrash with nonlinear constraints and up to 500 rows, else Xel_CrashThreeTimes. A warm start takes state,
   lambda, nsb and xs as an earlier run left them.

   The record returns iter, major_iter, nf and nf_con (calls of objfun and confun), nsb and the arrays state and lambda,
   as those of e04nkc.

   XE_LIN_NOT_FEASIBLE: the linear rows and the bounds contradict each other; the functions weren't called.
   XE_NONLIN_NOT_FEASIBLE: no point was found that satisfies the constraints; the sum of violations has a minimum at xs,
   or where the steps from there lead.
   XE_MAYBE_UNBOUNDED: no step kept to violation_limit; there may be a minimum all the same: raise it, or begin nearer
   to the nonlinear rows. XE_NO_IMPROVE: no better point was found from xs, which may be the solution, unless F is flat
   there.
   XE_NOT_REQUIRED_ACC: the same, but xs is feasible, and often good.
   XE_CANNOT_CALCULATE: the functions have other values at the end than before, or at the start no values or no finite
   slope, and the other start (xs) led to no better point: then xs may be the solution. Once a run is under way, a slope
   of F that is infinite on a bound, as that of x log x at 0, is taken 1e-8 beside it, and that of a root 1e-5 unless F
   turns between. A minimum nearer to the bound passes for one on it, or comes out too large. A smaller unit helps.
   Return such a slope as infinite, not as NaN. */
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
       RHS                                                              needed, even if empty; 0 for rows not named
           RHS       HOURS              160
       RANGES                                                           how far below (L) or above (G, E) a row may be,
                                                                        too
           RANGE     HOURS               60
       BOUNDS                                                           LO, UP, FX, FR, MI, PL, BV, UI; else x >= 0
        UP BND       CHAIRS              40
       ENDATA

     mpsfile    its name; NULL, "" or "stdin" for standard input
     n, m, nnz  return the numbers of columns, rows and elements
     iobj       returns the row that is the objective, from 1; 0 when it has no coefficients and is no row of the matrix
     a, ha, ka  return the elements by columns, their rows (from 1), and the n + 1 starts of the columns
     bl, bu     return the n + m bounds, those of the columns first
     xs         returns the point of the bounds that is nearest to zero, to start from
     options    NULL for the defaults, or these below. Returns the five names and crnames, those of all columns and
                rows; where a program has more of these than the file, the solvers leave crnames out.
                The next file is searched for the same five names: clear them first

   Options, besides list and outfile:

     prob_name                      ""            the name of the problem to read; "" takes the first one in the file,
     obj_name                       ""            and so for its objective,
     rhs_name                       ""            its right sides,
     range_name                     ""            its ranges
     bnd_name                       ""            and its bounds
     col_lo_default                 0             the lower bound of a column for which the file has none,
     col_up_default                 1e20          and the upper one
     infinity                       1e20          the bound that stands for none
     ncol_approx       >= 1         500           the columns expected,
     nrow_approx       >= 1         500           and the rows
     est_density       > 0          0.05          the share of elements expected; has no effect
     output_level                 Xel_MPS_Summary prints the sizes; Xel_MPS_List: each line, too, Xel_NoOutput: nothing

   A free format, and sections that aren't named above, are refused. BV and UI set both bounds, the lower one to 0: a LO
   for the same column has to stand after them.
   Names have up to 8 letters, digits, blanks and signs: - + * : $ . , & / and no others, such as _ # ( or [; obj_name
   and its like take no *. They don't begin with a blank; those of rows, and of columns with bounds, not with $ either,
   which begins a comment in columns 15 and 40. Sets (RHS, RANGE and BND above) need one, too. They come back with
   blanks up to 8 characters. A right side of the objective is ignored. Numbers that go on behind their columns are
   refused: %12.7g may need 13, and %12.6g rounds to six digits.

   A fault in the file is reported with its line; then, as after all errors, nothing is returned. e04myc frees the
   arrays and clears their pointers; e04xzc frees the names. */
XEL_API void e04mzc(const char* mpsfile, Integer* n, Integer* m, Integer* nnz, Integer* iobj, double** a, Integer** ha,
                    Integer** ka, double** bl, double** bu, double** xs, Xel_Optim_Options* options, XelError* fail);
#define xel_opt_sparse_mps_read e04mzc
XEL_API void e04myc(double** a, Integer** ha, Integer** ka, double** bl, double** bu, double** xs);

#ifdef __cplusplus
}
#endif

#endif
