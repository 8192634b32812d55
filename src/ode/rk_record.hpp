// The record of a Runge-Kutta integration: its vectors by name, and the memory of which functions were called.
#pragma once

#include <algorithm>
#include <cmath>

#include "ode/system.hpp"

namespace xel::ode {

// The vectors of neq elements in a record's workspace.
struct RkVectors {
    RkVectors(const Xel_RK_State& s, double* work)
        : thres(work + s.i_thres - 1),
          error(work + s.i_errest - 1),
          weights(work + s.i_wt - 1),
          y_old(work + s.i_yold - 1),
          scratch(work + s.i_scratch - 1),
          y(work + s.i_y - 1),
          yp(work + s.i_yp - 1),
          stages(work + s.i_stages - 1)
    {
    }
    explicit RkVectors(const Xel_RK_State& s) : RkVectors(s, s.work) {}

    double *thres, *error, *weights;
    double* y_old;
    double* scratch;  // during a step the new solution, after it the derivative where the step began
    double *y, *yp;
    double* stages;  // columns with the slopes of the stages
};

// The smallest step between two points.
inline double smallest_step(const Xel_RK_State& s, double from, double to)
{
    return std::max(s.machine.tiny, s.constants.h_small * std::max(std::fabs(from), std::fabs(to)));
}

// ---- Calls in order ----

enum class RkFunction : Integer { setup, range, statistics, assessment, one_step, interpolant, reset, release };
inline constexpr const char* rk_function_names[] = {"d02pvc", "d02pcc", "d02pyc", "d02pzc",
                                                    "d02pdc", "d02pxc", "d02pwc", "d02ppc"};

// How the last call of a function ended; the integrators add the severities of their own (rk_control.hpp).
namespace call {
enum : Integer {
    outdated = -2,  // the interpolant: there is a new step. The assessment: read once after the integration had failed
    none = -1,      // since the setup
    succeeded = 0,
    severe_error = 1,
    released = 8,
};
}

// Whether a setup has written this record; without one nothing else in it means anything.
inline bool is_known(const Xel_RK_State& s) { return s.init1 == -11111 && s.init2 == -23456; }

inline void forget_calls(Xel_RK_State& s) { std::fill_n(s.call_state, 8, call::none); }

inline Integer& call_of(Xel_RK_State& s, RkFunction function)
{
    if (!is_known(s)) forget_calls(s);
    return s.call_state[static_cast<Integer>(function)];
}

// A severe error of one function counts for all.
inline Integer last_call(Xel_RK_State& s, RkFunction function)
{
    const Integer own = call_of(s, function);
    const bool failed = std::find(s.call_state, s.call_state + 8, call::severe_error) != s.call_state + 8;
    return failed ? Integer{call::severe_error} : own;
}

// ---- What the caller may read ----

struct RkStatistics {
    explicit RkStatistics(const Xel_RK_State& s)
    {
        if (!is_known(s)) return;
        evaluations = s.progress.n_evals;
        count(evaluations, s.progress.n_evals_saved);
        if (s.assessment.errass_on) count(evaluations, s.assessment.n_evals_sec);
        cost = static_cast<Integer>(s.constants.step_cost);
        steps = s.progress.n_ok;
        if (steps >= 2) failed = s.progress.n_failed / (static_cast<double>(steps) + s.progress.n_failed);
        next_step = s.progress.h;
    }
    Integer evaluations = 0, cost = 0;
    double failed = 0.0;
    Integer steps = 0;
    double next_step = 0.0;
};

inline void update_statistics(Xel_RK_State& s)
{
    const RkStatistics now(s);
    s.stat_evals = now.evaluations;
    s.stat_cost = now.cost;
    s.stat_fail_frac = now.failed;
    s.stat_steps = now.steps;
    s.stat_h_next = now.next_step;
}

}  // namespace xel::ode
