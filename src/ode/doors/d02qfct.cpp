// d02qfc: integrates by an Adams method to a point of output or to an event.
#include <limits>

#include "frame/report.hpp"
#include "ode/adams_engine.hpp"
#include "ode/adams_memory.hpp"

namespace xel::ode {
namespace {

// Tests whether the record can be used before anything in it is changed by prepare_engine.
bool is_ready(const Report& report, Integer neqf, Xel_ODE_Event g, const Xel_Adams_State& s)
{
    constexpr char setup_name[] = "xel_ode_ivp_adams_setup(d02qwc)";
    // d02qwc stores 1 when it has finished and 2 when it was stopped by a fault, so a failed setup
    // is told apart from one that was not made.
    if (is_known(s) && s.setup_status != 1) report.error<XE_SETUP_ERROR>(setup_name);
    else if (!is_set_up(s)) report.error<XE_NO_SETUP>(setup_name);
    else if (neqf != s.neqf) report.error<XE_NEQF>(setup_name, neqf, setup_name, s.neqf);
    else if (s.neqg > 0 && g == nullptr) report.error<XE_NO_G_FUN>(s.neqg);
    else return true;
    return false;
}

// Hands the settings to the engine.
void prepare_engine(Xel_Adams_State& s, double t)
{
    Xel_Adams_Step& method = s.step_state;
    // States other than the two starts continue with the history that the engine holds.
    method.start_code = s.state == Xel_NewStart ? start_code::anew
                      : s.state == Xel_ReStart  ? start_code::again
                                                : start_code::going_on;
    method.vectol = s.vectol;
    method.single_step = s.single_step;
    method.crit = s.crit;
    s.at_root = FALSE;
    s.zero_wt_index = 0;
    // A new start clears the step sizes, the orders and the counts. A restart keeps these, along
    // with tolfac and the last event.
    if (s.state == Xel_NewStart) {
        s.hnext = s.hlast = method.hold = 0.0;
        method.k = method.k_last = method.init = 0;
        s.tolfac = 1.0;
        s.tcurr = t;
        s.nsucc = s.nfail = 0;
        s.root_index = s.root_kind = 0;
    }
    // The pointers published in the record look into s.work and are set afresh at each call.
    const AdamsVectors at(s.work, s.neqf);
    s.ypout = at.yp_out;
    s.y_curr = at.y;
    s.y_prev = at.predicted;
    s.phi = at.phi;
    const bool has_events = s.neqg > 0;
    // Null pointers show the caller that there are no event results to read.
    s.ev_state = has_events ? s.ev_ints : nullptr;
    s.ev_values = has_events ? s.ev_reals5 : nullptr;
    s.root_info.roots_on = has_events;
    s.root_info.close_roots = has_events && s.close_roots;
    if (has_events) s.root_info.g_altered = s.alter_g;
}

bool is_consistent(const Report& report, double t, double tout, const Xel_Adams_State& s)
{
    const Xel_Adams_Step& method = s.step_state;
    // The negated comparison also refuses a t or tout that is not a number.
    if (!(std::fabs(tout - t) > 0.0)) return report.refuse<XE_T_SAME_TOUT>(t);
    if (method.start_code == start_code::going_on) {
        // The comparison is exact: t must be the value where the last call ended. If that call was
        // broken off by an exception, told is not a number, differs from each t, and continuing is
        // refused.
        if (t != method.told) return report.refuse<XE_T_CHANGED>(method.told, t);
        // A negative product means turning back: with t_dir = 1, t = 2 and tout = 1 it is -1.
        if (method.init != 1 && (tout - t) * s.root_info.t_dir < 0.0) return report.refuse<XE_DIRECTION_CHANGE>(tout);
    }
    // The critical point must lie on the same side of t as tout and not before it. With t = 0 and
    // tout = 5, tcrit = 3 is refused and tcrit = 5 is accepted.
    if (s.crit && ((tout > t) != (s.tcrit > t) || std::fabs(s.tcrit - t) < std::fabs(tout - t)))
        return report.refuse<XE_TOUT_TCRIT>(tout, s.tcrit);
    return true;
}

// How a call ended, in the codes that the record keeps.
namespace adams_outcome {
// The values run from 0 to 6, and d02qfc stores them plus 1, so success is kept as 1 and a refusal
// as 2.
enum : Integer { success, refused, many_steps, accuracy, zero_weight, stiff, singular_event };
}

Integer report_ending(const Report& report, AdamsEnding ending, double t, Xel_Adams_State& s)
{
    switch (ending) {
        case AdamsEnding::many_steps:
            report.error<XE_MAX_STEP>();
            return adams_outcome::many_steps;
        case AdamsEnding::accuracy:
            report.error<XE_ODE_TOL>(s.tolfac);
            return adams_outcome::accuracy;
        case AdamsEnding::zero_weight:
            report.errnum(s.zero_wt_index).error<XE_WEIGHT_ZERO>(s.zero_wt_index, s.zero_wt_index, t);
            return adams_outcome::zero_weight;
        case AdamsEnding::stiff:
            report.error<XE_STIFF_PROBLEM>();
            return adams_outcome::stiff;
        case AdamsEnding::singular_event:
            report.error<XE_SINGULAR_POINT>();
            return adams_outcome::singular_event;
        default:
            // This relies on the order of AdamsEnding: the endings from event onwards count as
            // stops at an event.
            s.at_root = ending >= AdamsEnding::event;
            report.success();
            return adams_outcome::success;
    }
}

AdamsEnding run_engine(System f, Xel_ODE_Event g, Xel_Comm* comm, double& t, double y[], double tout,
                       Xel_Adams_State& s)
{
    const AdamsCall call = adams_call(s, t, y, tout);
    AdamsEnding ending = AdamsEnding::under_way;
    double value = 0.0;
    // The engine does not call the caller's functions itself. It returns a question, the loop
    // answers it, and advance takes up the work again until no request is left.
    AdamsQuestion question = advance(call, AdamsRequest::none, value, ending);
    while (question.request != AdamsRequest::none) {
        // An exception from the caller's functions leaves a step half done: only a restart may follow.
        s.step_state.told = std::numeric_limits<double>::quiet_NaN();
        switch (question.request) {
            case AdamsRequest::all_events:
            case AdamsRequest::all_events_ahead:
                // Events are numbered from 1 for the caller but stored from 0. These answers go
                // into g_left, while the answer for a single event travels in value.
                for (Integer k = 0; k < s.neqg; ++k)
                    call.events.g_left[k] = g(s.neqf, question.t, y, call.at.yp_out, k + 1, comm);
                break;
            case AdamsRequest::event:
            case AdamsRequest::event_at_end:
                value = g(s.neqf, question.t, y, call.at.yp_out, question.k, comm);
                break;
            default:
                // The remaining requests are for slopes.
                evaluate(f, question, call);
        }
        // The request just answered is passed back, so that the engine knows where to resume.
        question = advance(call, question.request, value, ending);
    }
    return ending;
}

}  // namespace
}  // namespace xel::ode

void d02qfc(Integer neqf, Xel_ODE_System fcn, double* t, double y[], double tout, Xel_ODE_Event g, Xel_Comm* comm,
            Xel_Adams_State* opt, XelError* fail)
{
    using namespace xel::ode;
    const xel::Report report("d02qfc", fail);
    Xel_Adams_State& s = *opt;
    // Stands as the status until the end, so an early return or an exception leaves the call
    // marked as refused.
    s.integ_status = adams_outcome::refused + 1;
    if (!is_ready(report, neqf, g, s)) return;
    // Must come before is_consistent, which reads the start_code set here.
    prepare_engine(s, *t);
    if (!is_consistent(report, *t, tout, s)) return;

    const AdamsEnding ending = run_engine({fcn, comm}, g, comm, *t, y, tout, s);
    const Xel_Adams_Step& method = s.step_state;
    s.hlast = method.hold;
    s.order_last = method.k_last;
    s.order_next = method.k;
    // Hands the flag back from the engine, so a change of the functions that has not been taken up
    // yet is still known at the next call.
    s.alter_g = s.root_info.roots_on && s.root_info.g_altered;
    // After a failure of a first call the integration begins anew.
    if (method.start_code == start_code::going_on) s.state = Xel_Continue;
    s.integ_status = report_ending(report, ending, *t, s) + 1;
}
