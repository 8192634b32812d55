// d02pcc: integrates by a Runge-Kutta method to a point of output.
#include "ode/rk_call.hpp"
#include "ode/rk_range.hpp"

namespace xel::ode {
namespace {

// The points of output follow each other in the direction of integration, up to the end of the range.
bool is_next_point(const RkCall& call, const Xel_RK_State& s, double twant)
{
    // Multiplying by dir lets one comparison serve both directions: with dir = -1, a last point 5
    // and twant 3, -1 * (3 - 5) = 2 is positive, so the point lies ahead.
    const double dir = s.problem.dir;
    // The negated comparison also refuses a twant that is not a number.
    if (!(dir * (twant - s.range_tgot) > 0.0)) return call.refuse<XE_RK_TGOT_RANGE_TEND>(rk_name::range);
    if (dir * (twant - s.range_tend) > 0.0) {
        // A point past the end by less than the smallest step gets a message of its own, but it is
        // refused as well.
        if (std::fabs(twant - s.range_tend) < smallest_step(s, twant, s.range_tend))
            return call.refuse<XE_RK_TGOT_RANGE_TEND_CLOSE>(rk_name::range);
        return call.refuse<XE_RK_TGOT_RANGE_TEND>(rk_name::range);
    }
    // The least distance from the last point is asked for when the pair has no interpolant.
    const double shortest = smallest_step(s, twant, s.range_tgot);
    return s.pair.has_interp || std::fabs(twant - s.range_tgot) >= shortest ||
           call.refuse<XE_RK_TWANT_CLOSE_TGOT>(rk_name::range, shortest);
}

void report_range(const RkCall& call, const RkOutcome& outcome, Integer fault, const Xel_RK_State& s)
{
    switch (outcome.ending) {
        case RkEnding::refused:
            return call.error(fault);
        case RkEnding::many_stops:
            return call.error<XE_RK_PCC_METHOD>();
        case RkEnding::many_evaluations:
            return call.warning<XW_RK_TOO_MANY>(s.progress.n_evals_saved);
        default:
            return call.report_outcome(outcome, "tgot");
    }
}

}  // namespace
}  // namespace xel::ode

void d02pcc(Integer neq, Xel_ODE_System fcn, double twant, double* tgot, double yout[], double ypout[],
            double yabsmax[], Xel_RK_State* rkstate, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::ode;
    Xel_RK_State& s = *rkstate;
    const RkCall call(RkFunction::range, rk_name::range, s, fail);
    if (!call.has_memory() || !call.follows_setup()) return;
    if (!s.range_task) {
        call.refuse<XE_RK_INVALID_CALL>(rk_name::setup, rk_name::one_step, rk_name::range);
        return;
    }
    if (!call.can_go_on(RkFunction::range, rk_name::range) || !call.has_size(neq)) return;

    if (s.progress.first) {
        // This has to come before is_next_point, which measures twant against range_tgot and
        // range_tend.
        start_range(s, twant, yabsmax);
        *tgot = s.problem.tstart;
    } else if (s.range_tend == s.range_tgot) {
        call.refuse<XE_RK_TGOT_EQ_TEND>(rk_name::range, rk_name::range, rk_name::setup);
        return;
    }
    if (!is_next_point(call, s, twant)) return;

    Integer fault = XE_INTERNAL_ERROR;
    const RkOutcome outcome = integrate_to({fcn, comm}, s, twant, tgot, yout, ypout, yabsmax, fault);
    // A refused call leaves the last point where it was, so the next twant is still compared with
    // it.
    if (outcome.ending != RkEnding::refused) s.range_tgot = *tgot;
    // The severity is stored before the report, for the calls that look at it later.
    call_of(s, RkFunction::range) = outcome.severity();
    report_range(call, outcome, fault, s);
}
