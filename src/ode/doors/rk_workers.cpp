// The pieces of the Runge-Kutta suite as functions of their own.
#include <cstdio>
#include <cstring>

#include "frame/messages.hpp"
#include "frame/text.hpp"
#include "ode/rk_assessment.hpp"
#include "ode/rk_interpolant.hpp"
#include "ode/rk_pairs.hpp"
#include "ode/rk_step.hpp"
#include "ode/rk_stiffness.hpp"
#include "xel/internal/d02.h"

// ---- The call sequence ----

void d02pdm(Boolean ask, const char* name, Integer* state, Xel_RK_State* rkstate)
{
    using namespace xel::ode;
    // The position of a name in the table is the number of its RkFunction, so both have to keep
    // the same order. A name that isn't found changes nothing, not even *state.
    for (Integer i = 0; i < 8; ++i) {
        if (std::strcmp(name, rk_function_names[i]) != 0) continue;
        const RkFunction function{i};
        // Asking only reads the record. When setup writes call::none, forget_calls takes the place
        // of the single entry; other writes change the entry of the named function alone.
        if (ask) *state = last_call(*rkstate, function);
        else if (function == RkFunction::setup && *state == call::none) forget_calls(*rkstate);
        else call_of(*rkstate, function) = *state;
    }
}

void d02pdp(Integer* state, const char* name, Integer* out, Xel_RK_State* rkstate)
{
    // The record gets the value as it came, and only the caller's copies are raised to 0
    // afterwards. A state of -2 is thus stored as -2, while *out and *state become 0. Doing this
    // in the other order would lose the negative value.
    d02pdm(FALSE, name, state, rkstate);
    *out = *state = std::max(*state, 0);
}

// ---- The pairs ----

void d02pvx(double* eps, double* safe_min)
{
    const Xel_RK_Machine machine = xel::ode::machine_constants();
    *eps = machine.eps;
    *safe_min = machine.safe_min;
}

// Gives the whole set of constants, which d02pvz expects to be filled in before it chooses a pair.
void d02pvy(Xel_RK_Machine* machine) { *machine = xel::ode::machine_constants(); }

void d02pvz(Integer method_no, Integer* ncol, Boolean* keep_stages, Xel_RK_Pair* pair, Xel_RK_Constants* constants,
            const Xel_RK_Machine* machine)
{
    // choose_pair writes *pair and *constants itself. What it returns concerns storage only: how
    // many columns the stages take, and whether they have to be kept once the step is over.
    const xel::ode::StageStorage stages = xel::ode::choose_pair(method_no, *machine, *pair, *constants);
    *ncol = stages.columns;
    *keep_stages = stages.outlives_step;
}

// ---- A step ----

void d02pdz(Xel_ODE_System fcn, Integer neq, double t, const double y[], const double yp[], double stages[], double tol,
            double* h_trial, double wt[], double y_new[], double est[], double* err, Boolean main, double h_low,
            const double thres[], Boolean* init_phase, Xel_RK_State* rkstate, Xel_Comm* comm)
{
    (void)neq;
    xel::ode::System f(fcn, comm);
    // wt goes in twice, as the weights of the trial and as part of the main step. When main is
    // false a null pointer is passed instead, and h_low, thres and init_phase have no effect.
    const xel::ode::RkMainStep main_step{wt, h_low, thres, init_phase};
    *err = try_step(f, *rkstate, t, {.y = y, .yp = yp, .stages = stages, .weights = wt, .y_new = y_new, .error = est},
                    tol, *h_trial, main ? &main_step : nullptr);
}

// Estimates the error from stages that are there already; it takes no fcn and so can't ask for new
// slopes. thres counts only for the main integration, and a null tells early_error that this is
// another one.
void d02pdx(Integer neq, const double y[], const double yp[], double h, const double y_new[], const double stages[],
            const double thres[], double* err, Boolean main, const double wt[], const Xel_RK_Pair* pair)
{
    // The estimate of the error only reads these vectors.
    const xel::ode::RkTrial at{.y = y,
                               .yp = yp,
                               .stages = const_cast<double*>(stages),
                               .weights = wt,
                               .y_new = const_cast<double*>(y_new),
                               .error = nullptr};
    *err = xel::ode::early_error(*pair, neq, h, at, main ? thres : nullptr);
}

// Packs two points, each with its t, solution and slope, for shorten_first_step. *cut is set on
// each call, so it needs no value beforehand.
void d02pdy(double t, const double y[], const double yp[], double t_s, const double y_s[], const double yp_s[],
            double* h_trial, double wt[], Boolean* cut, Xel_RK_State* rkstate)
{
    *cut = xel::ode::shorten_first_step(*rkstate, {t, y, yp}, {t_s, y_s, yp_s}, wt, *h_trial);
}

// ---- The interpolant ----

void d02pxy(Xel_ODE_System fcn, Integer neq, Integer nwant, const double y[], const double yp[], const double yold[],
            const double ypold[], double stages[], Boolean new_step, double tenth[], double scratch[], double p[],
            const Xel_RK_Problem* problem, Xel_RK_Progress* progress, const Xel_RK_Pair* pair, Xel_Comm* comm)
{
    (void)problem;
    xel::ode::System f(fcn, comm);
    // The interpolant works in the caller's p. d02pxz builds the same object on the same array
    // later, so p, nwant and the pair must not change between the two calls.
    xel::ode::RkInterpolant interpolant(*progress, *pair, y, yp, nwant, p);
    form_interpolant(f, neq, *progress, *pair, {.y = y, .yp = yp, .y_old = yold, .yp_old = ypold, .stages = stages},
                     new_step, tenth, scratch, interpolant);
}

void d02pxz(const double y[], const double yp[], double p[], double twant, Xel_SolDeriv reqest, Integer nwant,
            double yint[], double ypint[], const Xel_RK_Progress* progress, const Xel_RK_Pair* pair)
{
    // Nothing is formed here: p must still hold what d02pxy left for this step.
    const xel::ode::RkInterpolant interpolant(*progress, *pair, y, yp, nwant, p);
    // Two separate tests give three cases: Xel_Sol skips the derivative, Xel_Der skips the
    // solution, and any other value gives both. The array of a skipped part isn't touched.
    if (reqest != Xel_Der) interpolant.solution(twant, yint);
    if (reqest != Xel_Sol) interpolant.derivative(twant, ypint);
}

// ---- The true error ----

void d02pdw(Xel_ODE_System fcn, Integer neq, const double y[], double tol, const double wt[], double zy[], double zyp[],
            double zerr[], double zynew[], double zest[], double zstages[], Integer* severity, Xel_RK_State* rkstate,
            Xel_Comm* comm)
{
    (void)neq;
    xel::ode::System f(fcn, comm);
    // *severity is written on failure only, so the caller has to give it a value before the call.
    if (!xel::ode::assess_step(f, *rkstate, y, tol, wt, {zstages, zy, zyp, zest, zerr, zynew})) *severity = 6;
}

// ---- Stiffness ----

void d02pdv(Integer neq, Xel_ODE_System fcn, double h_avg, Integer* n_fail_recent, Integer budget, double work[],
            Integer* severity, Xel_RK_State* rkstate, Xel_Comm* comm, char message[512])
{
    (void)neq;
    xel::ode::System f(fcn, comm);
    const double ratio = cost_if_stiff(f, *rkstate, h_avg, *n_fail_recent, budget, xel::ode::RkVectors(*rkstate, work));
    // The negated test lets a NaN return here as well. *severity and message then stay as they
    // were, and a caller can tell by *severity whether there is a message.
    if (!(ratio > 0.0)) return;
    *severity = 4;
    // This object is never read; it works through its lifetime, which has to cover the formatting
    // below.
    const xel::PlainNumbers numbers;
    // The limit equals the length of message, so a longer text is cut and still ends in a null
    // character.
    std::snprintf(message, 512, xel::messages[XE_RK_STIFF], ratio);
}

void d02pdu(Integer neq, Xel_ODE_System fcn, double t, const double y[], double h, double h_avg, double tend,
            Integer budget, const double wt[], const double fy[], double u0[], Boolean* unsure, Boolean* stiff,
            double u1[], double u2[], double u3[], double scratch[], Xel_RK_State* rkstate, Xel_Comm* comm)
{
    (void)neq;
    xel::ode::System f(fcn, comm);
    // The verdict has two parts, and *unsure is the reverse of its member sure. Callers should
    // look at *unsure first, since *stiff is set in either case.
    const xel::ode::StiffnessVerdict verdict = xel::ode::look_for_stiffness(f, *rkstate,
                                                                            {.t = t,
                                                                             .h = h,
                                                                             .h_avg = h_avg,
                                                                             .tend = tend,
                                                                             .budget = budget,
                                                                             .y = y,
                                                                             .weights = wt,
                                                                             .yp = fy,
                                                                             .start = u0,
                                                                             .images = {u1, u2, u3},
                                                                             .scratch = scratch});
    *unsure = !verdict.sure;
    *stiff = verdict.stiff;
}

void d02pdt(Integer neq, const double v[], double h_avg, double t, const double y[], Xel_ODE_System fcn,
            const double fy[], const double wt[], double scale, double uu, double z[], double* zz, double scratch[],
            const Xel_RK_Problem* problem, Xel_RK_Progress* progress, Xel_Comm* comm)
{
    xel::ode::System f(fcn, comm);
    // No argument supplies h, budget, start or the images, so they get zeros and nulls.
    // multiply_by_jacobian must not come to depend on them, or this function would need more
    // arguments.
    const xel::ode::StiffnessQuestion question{.t = t,
                                               .h = 0.0,
                                               .h_avg = h_avg,
                                               .tend = problem->tend,
                                               .budget = 0,
                                               .y = y,
                                               .weights = wt,
                                               .yp = fy,
                                               .start = nullptr,
                                               .images = {},
                                               .scratch = scratch};
    *zz = multiply_by_jacobian(f, neq, progress->n_evals, question, scale, v, uu, z);
}

// The weights come before neq here but last in weighted_dot.
double d02pdq(const double u[], const double v[], const double wt[], Integer neq)
{
    return xel::ode::weighted_dot(neq, u, v, wt);
}

void d02pdr(double a, double b, double c, double* r_old, double* rho, double z1[2], double z2[2], Boolean* found)
{
    *found = xel::ode::has_single_root(a, b, c, *r_old);
    *rho = std::fabs(*r_old);
    // *rho is set by now from the value that has_single_root left in *r_old, also when there is no
    // single root. z1 and z2 are written only when there is one: *r_old = -3 gives *rho = 3, z1 =
    // (-3, 0) and z2 = (0, 0).
    if (!*found) return;
    z1[0] = *r_old;
    z1[1] = z2[0] = z2[1] = 0.0;
}

void d02pds(double alpha, double beta, double z1[2], double z2[2])
{
    const xel::ode::EigenvaluePair roots = xel::ode::quadratic_roots(alpha, beta);
    // Element 0 takes the real part and element 1 the imaginary part, the same layout that d02pdr
    // uses.
    z1[0] = roots.first.re;
    z1[1] = roots.first.im;
    z2[0] = roots.second.re;
    z2[1] = roots.second.im;
}
