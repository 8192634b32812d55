/* The records of the solvers of initial value problems. Callers allocate them, and read the members that d02.h names;
   the rest is the library's own. */
#ifndef XEL_INTERNAL_D02_RECORDS_H
#define XEL_INTERNAL_D02_RECORDS_H

#include "xel/types.h"

/* ---- Runge-Kutta ---- */

typedef struct Xel_RK_Problem {
    double tstart, tend;
    double dir;   /* 1 or -1 */
    double hinit; /* the caller's first step, or 0 */
    double tol;
    Integer neq;
} Xel_RK_Problem;

typedef struct Xel_RK_Progress {
    double t, h;       /* the point reached, and the step to try next */
    double told, hold; /* the last step: where it began, and its size */
    Integer n_evals;   /* since the last XW_RK_TOO_MANY; those before it: */
    Integer n_evals_saved;
    Integer n_ok, n_failed;
    Boolean first, last; /* no step is complete; this one ends at tend */
} Xel_RK_Progress;

typedef struct Xel_RK_Pair { /* two formulas with the same stages, and their interpolant */
    double a[13][13];
    double b[13]; /* the formula of lower order */
    double c[13];
    double bhat[13]; /* the formula that advances, unless the last stage is taken at the new point */
    double interp_coef[11][6];
    double e_early[7];      /* the 4(5) pair: a first estimate of the error, from the slopes of seven stages */
    Integer stage_slot[13]; /* the column with the slopes of each stage, from 1; 0: those at the start */
    Integer n_stages;
    Integer method_no; /* 1, 2, 3 for the pairs 2(3), 4(5), 7(8) */
    Integer interp_degree;
    Boolean has_interp;
} Xel_RK_Pair;

typedef struct Xel_RK_Constants { /* what follows from the choice of the pair */
    double h_small;               /* the shortest step, relative to t: its stages can just be told apart */
    double step_cost;             /* evaluations of a step */
    double safety;                /* the share of the step that would just meet tol */
    double err_expon;             /* 1 / (order + 1): the step as a power of the error */
    double stab_radius, stab_tan; /* the stable part of the left half plane: how far it reaches, and the slope of the
                                     sector in which the diagnosis of stiffness trusts that */
    double ratio, ratio_inv, ratio_sq, ratio_cube, ratio_inv_cube; /* 2 and its powers: by which steps change at most */
    Integer order;                                                 /* of the formula that estimates the error */
    Integer last_slot;                                             /* the column of the last stage */
    Integer max_power_iter;                                        /* of the diagnosis of stiffness */
    Integer n_sec; /* steps of the second integration for each one of the first */
    Boolean fsal;  /* the last stage of a step is the first of the next one */
} Xel_RK_Constants;

typedef struct Xel_RK_Assessment { /* of the true error, by a second, more accurate integration */
    double max_err, t_max_err;     /* the largest so far, in terms of the weights, and where */
    Integer n_evals_sec;
    /* Where its vectors begin in work, from 1: slopes of the stages, solution and derivative, error of a step, sums of
       the squared true errors, new solution. */
    Integer i_zstages, i_zy, i_zyp, i_zerrest, i_zerr, i_zynew;
    Boolean errass_on;
} Xel_RK_Assessment;

typedef struct Xel_RK_Machine {
    double eps, safe_min; /* the machine precision, and the smallest number with a finite reciprocal */
    double round_off;     /* 10 eps: the rounding error of a weighted size */
    double sqrt_eps, cbrt_eps;
    double tiny; /* the square root of safe_min: no step is shorter */
} Xel_RK_Machine;

struct Xel_RK_State {
    double* work;
    Xel_RK_Problem problem;
    Xel_RK_Progress progress;
    /* Where the vectors of neq elements begin in work, from 1: thresholds of the error test, error of the step,
       weights, solution before it, scratch, solution and derivative now, and the columns with the slopes of the
       stages. */
    Integer i_thres, i_errest, i_wt, i_yold, i_scratch, i_y, i_yp, i_stages;
    Xel_RK_Pair pair;
    Xel_RK_Constants constants;
    Xel_RK_Assessment assessment;
    Xel_RK_Machine machine;
    Boolean range_task;            /* points of output on the way to tend, not single steps */
    Integer init1, init2;          /* -11111 and -23456 once it has been set up */
    double range_tend, range_tgot; /* the caller's tend, and the point of output reached last */
    Boolean check_eff;             /* the last step ended at tend, */
    Integer n_tend_hits;           /* as many have: they may cost more than the problem itself */
    double h_avg;                  /* the typical size of a step */
    double err_old;                /* the error of the last step */
    Boolean init_phase;            /* the first step is still being chosen, from the change of the slopes */
    Integer n_fail_recent;         /* failed steps since the last look for stiffness */
    Integer interp_nwant;          /* the components for which there is an interpolant, or -1 */
    Integer interp_offset;         /* where its coefficients begin in interp_work */
    Integer call_state[8];         /* how the last call of each function of the suite ended */

    /* For the caller: evaluations so far, those of a step, the share of failed steps, complete steps, the next step. */
    Integer stat_evals, stat_cost;
    double stat_fail_frac;
    Integer stat_steps;
    double stat_h_next;

    double* interp_work;
    Integer interp_cap; /* the components for which interp_work has room */
};

/* ---- Adams ---- */

/* The method between steps (L. F. Shampine and M. K. Gordon, 1975), orders from 1 on. With the last step sizes
   h = h1, h2, ...: */
typedef struct Xel_Adams_Step {
    double alpha[12];    /* h / psi */
    double beta[12];     /* what the differences of the last step are multiplied by, to be those of this one */
    double psi[12];      /* h1, h1 + h2, ... */
    double v[12];        /* integrals of which gcoef is made, as far as the steps of size h determine them, */
    double w[12];        /* and with those before */
    double sigma[13];    /* of the errors: that of order k is h sigma[k] gamma_star[k - 1] times the change of f */
    double gcoef[13];    /* the predictor: y + h times the sum of gcoef and the differences */
    double g_interp[11]; /* one more integral for each order, for the solution inside the step */
    double xold, hold;   /* the last step: where it began, and its size */
    double told;         /* the t returned last */
    double two_eps;      /* twice the machine precision */
    Integer init;        /* 0 before the first call, 1 until the direction is known, then 2 */
    Integer start_code;  /* 0 new start, -1 restart, 1 going on, -13 after a failure */
    Integer vectol;      /* copies of the record's members of the same names */
    Integer single_step, crit;
    Integer v_pending[10];     /* where v was left behind each time the order fell; a higher order goes on from there */
    Integer n_same;            /* steps of this size, counted as far as they change the coefficients */
    Integer k, k_last;         /* the order of the next step and of the last one */
    Integer n_attempts;        /* steps tried since the last report of too many */
    Integer low_order_run;     /* steps in succession whose order was at most 4, as it is where a problem is stiff */
    Integer k_coef;            /* the order up to which the coefficients are known */
    Integer v_count, gi_count; /* the lengths of v_pending and g_interp */
    Boolean start, start_phase; /* there is no step yet; the order and the step size still rise with each one */
    Boolean plain_sum;          /* FALSE near the limit of accuracy, and once f wasn't finite: rounding errors of the
                                   sums are carried along */
    Boolean stiff;              /* there has been a long low_order_run */
    Boolean took_step;          /* one that the caller hasn't been given yet */
} Xel_Adams_Step;

/* The search for events between steps. Functions are counted from 1 here; kinds: 1 simple, 2 touching zero, 3
   laborious, 4 doubtful. */
typedef struct Xel_Adams_Events {
    double eps_safe;        /* values up to this count as zero */
    double eps_mach, eps_4; /* the machine precision, and four times that; its powers 1/2, 3/4 and 7/8: */
    double eps_half, eps_34, eps_78;
    double t_none;         /* stands for no value */
    double t_dir;          /* 1 or -1 */
    double t_root;         /* the event told last */
    double t_done;         /* the left end of the interval: before it all functions have been examined */
    double t_right;        /* where g_right was taken */
    Integer prev_index;    /* root_index as the search before the last one left it, */
    Integer prev_kind;     /* and root_kind */
    Boolean roots_on;      /* there are event functions, */
    Boolean roots_on_prev; /* and there were in the last call */
    Boolean root_found;    /* this interval holds one; at the end of a search: t_root is one */
    Boolean root_pending;  /* it has been told, and the next search is to step past it */
    Boolean rescan;        /* some function needs new samples */
    Boolean step_past;     /* a restart: the functions are read just after it */
    Boolean g_altered;     /* the caller has changed the functions */
    Boolean close_roots, close_roots_prev; /* close pairs are looked for; they were in the last call */
} Xel_Adams_Events;

/* The search for a zero of one event function: between b and c, where c has the smaller |f|. */
typedef struct Xel_Adams_Zero {
    double zf_a, zf_fa;                  /* the third point: what c was before the last step */
    double zf_cprev, zf_fcprev;          /* without a change of sign: the point towards which c moves next */
    double zf_fmin, zf_fmax;             /* the smaller and the larger |f| at the start */
    double zf_fref;                      /* the last |f|, which the next one has to undercut */
    double zf_avgmin, zf_avgmax, zf_sum; /* means of |f| over five values: least and largest; the sum of the next one */
    double zf_half;                      /* (b - c) / 2, signed */
    double zf_width;                     /* the width that secant steps have to reduce to an eighth */
    double zf_orient;                    /* the side of b on which c was at the start, 1 or -1 */
    double zf_relw;                      /* the width at the start, relative to t */
    double zf_stalltol;                  /* the caller's: relative widths up to this are too narrow for a stall */
    Integer zf_nsec;                     /* secant steps since zf_width was set */
    Integer zf_nstall, zf_ngrow;         /* values, and means, in succession without progress */
    Integer zf_neval, zf_nlast;          /* values so far, and at the last mean */
    Boolean zf_notlow;                   /* the last mean was no lower than half the least one before it */
} Xel_Adams_Zero;

/* The search for close pairs of events. Members of one type stand together: callers keep them as three arrays. Of one
   function there are three samples and a parabola through them; "ahead" counts from the function's left end, from where
   on it has not been examined, in the direction of integration. */
typedef struct Xel_Adams_Dips {
    /* New samples */
    double base_step; /* how far ahead a function is probed first, signed */
    double min_step;  /* the least distance between samples */
    double probe;     /* how far ahead the next value is taken, signed */
    double spacing;   /* of the samples, signed */
    /* How far the samples speak */
    double reach;       /* 3/4 of the way to the farthest one */
    double forward_cap; /* how far ahead the next event would be if they came at equal distances; t_none: unknown */
    double max_size;    /* the largest |g| of a sample so far */
    /* The parabola */
    double root_lo, root_hi;    /* its zeros, in the direction of integration; or where it is twice its extremum */
    double vertex, prev_vertex; /* where it has its extremum, and where the one before it had */
    /* Trials */
    double points[3];
    double size_first, size_second; /* |g| at the first two */
    double least_size;              /* the least size_first while the trials approach the left end, */
    double best_approach;           /* and the least distance ahead they have reached */
    double dip_mark;                /* |g| shrinks from here on: a dip that has been passed lies after it */

    Integer k;                   /* the function in question */
    Integer unchanged;           /* probes at which it had not changed at all */
    Integer pass;                /* 1 or 2: which of the new samples */
    Integer n_evals;             /* values spent on it */
    Integer cycles, series;      /* parabolas so far; 1 once the end of the interval is among the samples */
    Integer configuration;       /* how the last trials lay (event_dips.cpp) */
    Integer n_ahead;             /* samples beyond the vertex */
    Integer trend;               /* of |g| where the samples begin: 1 grows, -1 shrinks, 0 is flat */
    Integer n_points, point;     /* how many points there are, and the one in question */
    Integer slot;                /* the sample that the next value replaces */
    Integer settled;             /* parabolas in succession whose vertex stayed */
    Integer refinements;         /* pairs of samples taken between others, but for the first */
    Integer approaches;          /* times that trials came nearer to the left end and |g| shrank there, */
    Integer approach_limit;      /* and how often they may */
    Integer n_candidates;        /* intervals in which a function may touch zero, */
    Integer candidate, restarts; /* the one in question, and searches begun anew after all had failed */

    Boolean real_zeros;        /* the parabola has some; */
    Boolean arches;            /* between them it has the sign of g at the left end */
    Boolean shallow;           /* its extremum is so near to zero that g may touch it there */
    Boolean sample_ahead;      /* some sample lies ahead */
    Boolean approaching;       /* the trials come ever nearer to the left end */
    Boolean refined;           /* |g| has been seen to grow again: there is a minimum between the samples */
    Boolean in_latest_gap;     /* the last new samples were taken between the two latest ones */
    Boolean tried, went_ahead; /* what this cycle has done: trials, samples farther ahead */
} Xel_Adams_Dips;

/* The search for events between two values. Functions are counted from 0 here. */
typedef struct Xel_Adams_Scan {
    Integer stage;             /* what it does with the next value: EventStage in src/ode/event_record.hpp */
    Integer k;                 /* the function in question */
    double tend;               /* the right end of the interval */
    double t_held;             /* the point for which the caller's arrays hold the solution */
    double factor;             /* of a step past an event, relative to t */
    double a_end;              /* where that step begins; later the left end of the zero finder's interval, */
    double width;              /* its signed width, */
    double abs_tol;            /* and an absolute tolerance, for zeros near t = 0 */
    double b, fb, fc;          /* the zero finder's other end, and the values at both */
    double g_at_root;          /* |g| at the event */
    double t_begin;            /* where the search began */
    double g_candidate, g_end; /* at the ends of an interval that may hold an event */
    Integer selected;          /* at the end of the integration: the last function with an event there, from 1 */
    Integer last_root;         /* the function of the event told last */
    Boolean in_candidate;      /* the interval is one in which a function may touch zero */
    Xel_Adams_Dips dips;
} Xel_Adams_Scan;

/* The estimate of the first step, from how f changes near the start; y and f in terms of the weights. */
typedef struct Xel_Adams_Start {
    double start, longest;       /* t, and the longest step, unsigned */
    double dt, scale;            /* where f is looked at: a little later, and y moved by so much of a direction */
    double rate_in_y, rate_in_t; /* how fast f changes with y and with t: the largest found */
    double range, largest_slope; /* to the end, signed; and of f */
    double power, relative;      /* of the weights, for the order of the method; a small change of t or y */
    double size_of_y, size_of_direction;
    Integer kind, looks, most_looks; /* the kind of the direction (adams_start.cpp); looks at f with y moved */
} Xel_Adams_Start;

typedef struct Xel_Adams_Trial { /* a step in progress */
    double abs_h;
    double err_k, err_km1; /* its error, had it been of order k or k - 1 */
    double half_eps;       /* half the tolerance: what the next step aims at */
    double round_err;      /* the rounding error of y; all in terms of the weights */
    Integer ifail;         /* times it has failed */
    Integer k_new;         /* k, or k - 1 where that does as well */
} Xel_Adams_Trial;

struct Xel_Adams_State {
    Integer marker1, marker2; /* -11111 and -23456 once it has been set up */
    Integer neqf, neqg;       /* equations, event functions */
    Xel_ODE_State state;      /* what the next call of the integrator does */
    /* The settings: see d02qwc. */
    Boolean alter_g, close_roots;
    Boolean vectol;
    double *atol, *rtol;
    Boolean crit;
    double tcrit;
    Boolean single_step;
    double hmax;
    Integer max_step;
    /* How the last call ended: see d02qfc. */
    Boolean at_root;
    Integer zero_wt_index;
    double hnext, hlast;
    double tolfac;
    double tcurr;
    Integer nsucc, nfail;
    Integer order_last, order_next;
    Integer* ev_state;
    double* ev_values;
    double* ypout;
    double *y_curr, *y_prev, *phi; /* the solution at both ends of the last step, and its differences */
    Integer setup_status;          /* 1 after a setup without error, else 2 */
    Integer integ_status;          /* -11111 before the first call of the integrator; then 1, or more after an error */
    /* What belongs to the record, and who releases it. The arrays of the event functions: adams_call in
       src/ode/adams_engine.cpp. */
    Integer *ev_ints, *ev_ints3;
    double* work;
    double *ev_reals5, *ev_reals9;
    void (*free_fn)(struct Xel_Adams_State*);
    Integer root_index, root_kind; /* the event told last: its function, from 1, and its kind */

    Xel_Adams_Step step_state;
    Xel_Adams_Events root_info;
    Boolean crash;   /* the step or the tolerance is too small */
    Integer zf_flag; /* how the zero finder stands: EventZero in src/ode/event_zero.hpp */
    Xel_Adams_Zero root_zero;
    Xel_Adams_Scan root_scan;
    Xel_Adams_Start start_state;
    Xel_Adams_Trial step_saved;
};

#endif
