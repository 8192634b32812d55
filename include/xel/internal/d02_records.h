/* The records of the solvers of initial value problems. Callers allocate them, and read the members that d02.h names; the
   rest is the library's own. */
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
    double e_early[7];
    Integer stage_slot[13]; /* the column with the slopes of each stage, from 1; 0: those at the start */
    Integer n_stages;
    Integer method_no;
    Integer interp_degree;
    Boolean has_interp;
} Xel_RK_Pair;

typedef struct Xel_RK_Constants { /* what follows from the choice of the pair */
    double h_small;
    double step_cost;
    double safety;
    double err_expon;
    double stab_radius, stab_tan;
    double ratio, ratio_inv, ratio_sq, ratio_cube, ratio_inv_cube;
    Integer order;
    Integer last_slot;
    Integer max_power_iter;
    Integer n_sec;
    Boolean fsal;
} Xel_RK_Constants;

typedef struct Xel_RK_Assessment { /* of the true error, by a second, more accurate integration */
    double max_err, t_max_err;
    Integer n_evals_sec;
    Integer i_zstages, i_zy, i_zyp, i_zerrest, i_zerr, i_zynew;
    Boolean errass_on;
} Xel_RK_Assessment;

typedef struct Xel_RK_Machine {
    double eps, safe_min, round_off, sqrt_eps, cbrt_eps, tiny;
} Xel_RK_Machine;

struct Xel_RK_State {
    double* work;
    Xel_RK_Problem problem;
    Xel_RK_Progress progress;
    /* Where the vectors of neq elements begin in work, from 1. */
    Integer i_thres, i_errest, i_wt, i_yold, i_scratch, i_y, i_yp, i_stages;
    Xel_RK_Pair pair;
    Xel_RK_Constants constants;
    Xel_RK_Assessment assessment;
    Xel_RK_Machine machine;
    Boolean range_task;
    Integer init1, init2;
    double range_tend, range_tgot;
    Boolean check_eff;
    Integer n_tend_hits;
    double h_avg;
    double err_old;
    Boolean init_phase;
    Integer n_fail_recent;
    Integer interp_nwant, interp_offset;
    Integer call_state[8];

    Integer stat_evals, stat_cost;
    double stat_fail_frac;
    Integer stat_steps;
    double stat_h_next;

    double* interp_work;
    Integer interp_cap;
};

/* ---- Adams ---- */

typedef struct Xel_Adams_Step { /* the method between steps, orders from 1 on */
    double alpha[12], beta[12], psi[12], v[12], w[12];
    double sigma[13], gcoef[13];
    double g_interp[11];
    double xold, hold;
    double told; /* the t returned last */
    double two_eps;
    Integer init;       /* 0 before the first call, 1 until the direction is known, then 2 */
    Integer start_code; /* 0 new start, -1 restart, 1 going on, -13 after a failure */
    Integer vectol, single_step, crit;
    Integer v_pending[10];
    Integer n_same;
    Integer k, k_last;
    Integer n_attempts, low_order_run;
    Integer k_coef, v_count, gi_count;
    Boolean start, start_phase;
    Boolean plain_sum;
    Boolean stiff;
    Boolean took_step;
} Xel_Adams_Step;

typedef struct Xel_Adams_Events { /* the search for events between steps */
    double eps_safe, eps_mach, eps_4, eps_half, eps_34, eps_78;
    double t_none; /* stands for no value */
    double t_dir;
    double t_root;
    double t_done, t_right;
    Integer prev_index, prev_kind;
    Boolean roots_on, roots_on_prev;
    Boolean root_found, root_pending;
    Boolean rescan;
    Boolean step_past;
    Boolean g_altered;
    Boolean close_roots, close_roots_prev;
} Xel_Adams_Events;

typedef struct Xel_Adams_Zero { /* the search for a zero of one event function */
    double zf_a, zf_fa;
    double zf_cprev, zf_fcprev;
    double zf_fmin, zf_fmax, zf_fref;
    double zf_avgmin, zf_avgmax, zf_sum;
    double zf_half, zf_width;
    double zf_orient;
    double zf_relw, zf_stalltol;
    Integer zf_nsec, zf_nstall, zf_ngrow, zf_neval, zf_nlast;
    Boolean zf_notlow;
} Xel_Adams_Zero;

typedef struct Xel_Adams_Dips { /* the search for close pairs of events; members of one type stand together */
    double base_step, min_step, probe;
    double spacing;
    double reach, forward_cap;
    double max_size;
    double root_lo, root_hi, vertex, prev_vertex;
    double points[3];
    double size_first, size_second, least_size;
    double best_approach;
    double dip_mark;

    Integer k; /* the function in question */
    Integer unchanged, pass;
    Integer n_evals, cycles, series;
    Integer configuration, n_ahead, trend;
    Integer n_points, point, slot;
    Integer settled, refinements, approaches, approach_limit;
    Integer n_candidates, candidate, restarts;

    Boolean real_zeros, bends, shallow, sample_ahead;
    Boolean approaching, refined, in_latest_gap, tried, went_ahead;
} Xel_Adams_Dips;

typedef struct Xel_Adams_Scan { /* the search for events between two values */
    Integer stage;
    Integer k; /* the function in question */
    double tend;
    double t_held; /* the point for which there is a solution */
    double factor; /* of a step past an event */
    double a_end, width, abs_tol;
    double b, fb, fc;
    double g_at_root;
    double t_begin;
    double g_candidate, g_end; /* at the ends of an interval that may hold an event */
    Integer selected, last_root;
    Boolean in_candidate;
    Xel_Adams_Dips dips;
} Xel_Adams_Scan;

typedef struct Xel_Adams_Start { /* the estimate of the first step */
    double a, abs_dx;
    double da, dely;
    double dfdub, dfdxb;
    double dx, fbnd;
    double power, relper;
    double ynorm, ypnorm;
    Integer icase, kk, lk;
} Xel_Adams_Start;

typedef struct Xel_Adams_Trial { /* a step in progress */
    double abs_h;
    double err_k, err_km1;
    double half_eps, round_err;
    Integer ifail, k_new;
} Xel_Adams_Trial;

struct Xel_Adams_State {
    Integer marker1, marker2;
    Integer neqf, neqg;
    Xel_ODE_State state;
    Boolean alter_g, close_roots;
    Boolean vectol;
    double *atol, *rtol;
    Boolean crit;
    double tcrit;
    Boolean single_step;
    double hmax;
    Integer max_step;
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
    double *y_curr, *y_prev, *phi;
    Integer setup_status, integ_status;
    Integer *ev_ints, *ev_ints3;
    double* work;
    double *ev_reals5, *ev_reals9;
    void (*free_fn)(struct Xel_Adams_State*);
    Integer root_index, root_kind;

    Xel_Adams_Step step_state;
    Xel_Adams_Events root_info;
    Boolean crash;
    Integer zf_flag;
    Xel_Adams_Zero root_zero;
    Xel_Adams_Scan root_scan;
    Xel_Adams_Start start_state;
    Xel_Adams_Trial step_saved;
};

#endif
