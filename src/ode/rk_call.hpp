// A call of a function of the Runge-Kutta suite: whether it is in order, and how its end is told and recorded.
#pragma once

#include "frame/report.hpp"
#include "ode/rk_control.hpp"

namespace xel::ode {

// The names of the functions in messages.
namespace rk_name {
inline constexpr char setup[] = "xel_ode_ivp_rk_setup(d02pvc)";
inline constexpr char range[] = "xel_ode_ivp_rk_range(d02pcc)";
inline constexpr char one_step[] = "xel_ode_ivp_rk_onestep(d02pdc)";
inline constexpr char interpolant[] = "xel_ode_ivp_rk_interp(d02pxc)";
inline constexpr char reset[] = "xel_ode_ivp_rk_reset_tend(d02pwc)";
inline constexpr char assessment[] = "xel_ode_ivp_rk_errass(d02pzc)";
inline constexpr char release[] = "xel_ode_ivp_rk_free(d02ppc)";
}  // namespace rk_name

class RkCall : public Report {
public:
    RkCall(RkFunction function, const char* long_name, Xel_RK_State& s, XelError* fail)
        : Report(rk_function_names[static_cast<Integer>(function)], fail),
          function_(function),
          long_name_(long_name),
          s_(s)
    {
    }

    // Reports a fault that ends the problem. Returns false, for use in a check.
    template <Integer Code, class... Values>
    bool refuse(Values... values) const
    {
        call_of(s_, function_) = call::severe_error;
        error<Code>(values...);
        return false;
    }

    // ---- Checks, true when all is well ----

    bool has_memory() const
    {
        return last_call(s_, RkFunction::release) != call::released ||
               refuse<XE_MEMORY_FREED>(rk_name::release, rk_name::setup);
    }
    bool follows_no_error() const
    {
        return last_call(s_, function_) != call::severe_error || refuse<XE_PREV_CALL>(rk_name::setup);
    }
    bool follows_setup() const
    {
        return follows_no_error() &&
               (last_call(s_, RkFunction::setup) != call::none || refuse<XE_NO_SETUP>(rk_name::setup));
    }
    bool suits_one_step_task() const
    {
        return !is_known(s_) || !s_.range_task ||
               refuse<XE_RK_INVALID_CALL>(rk_name::setup, rk_name::range, long_name_);
    }
    bool follows_step() const
    {
        return last_call(s_, RkFunction::one_step) != call::none ||
               refuse<XE_MISSING_CALL>(is_known(s_) && s_.range_task ? rk_name::range : rk_name::one_step, long_name_);
    }
    // An integrator can't go on after some of its failures.
    bool can_go_on(RkFunction integrator, const char* name) const
    {
        return !ended_for_good(last_call(s_, integrator)) || refuse<XE_PREV_CALL_INI>(name, rk_name::setup);
    }
    bool has_size(Integer neq, const char* setup = rk_name::setup) const
    {
        return neq == s_.problem.neq || refuse<XE_NEQ>(rk_name::setup, neq, setup, s_.problem.neq);
    }

    // What both integrators report in the same way; t_name: what their caller knows the point reached as.
    void report_outcome(const RkOutcome& outcome, const char* t_name) const
    {
        switch (outcome.ending) {
            case RkEnding::stiff:
                return error<XE_RK_STIFF>(outcome.cost_ratio);
            case RkEnding::tiny_step:
                return error<XE_RK_PDC_STEP>(long_name_, s_.progress.h, s_.progress.t);
            case RkEnding::no_assessment:
                if (s_.progress.n_ok < 2) return error<XE_RK_PDC_GLOBAL_ERROR_S>();
                return error<XE_RK_PDC_GLOBAL_ERROR_T>(t_name, t_name, s_.progress.t);
            default:
                return success();
        }
    }

private:
    RkFunction function_;
    const char* long_name_;
    Xel_RK_State& s_;
};

}  // namespace xel::ode
