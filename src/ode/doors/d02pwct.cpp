// d02pwc: moves the end of a Runge-Kutta integration.
#include "ode/rk_call.hpp"

void d02pwc(double tend_new, Xel_RK_State* rkstate, XelError* fail)
{
    using namespace xel::ode;
    Xel_RK_State& s = *rkstate;
    const RkCall call(RkFunction::reset, rk_name::reset, s, fail);
    if (!call.has_memory() || !call.follows_no_error() || !call.suits_one_step_task() || !call.follows_step() ||
        !call.can_go_on(RkFunction::one_step, rk_name::one_step))
        return;

    const double t = s.progress.t, distance = std::fabs(tend_new - t), shortest = smallest_step(s, tend_new, t);
    // The new end must lie ahead of t. With dir = -1, t = 2 and tend_new = 3, the product is -1
    // and the call is refused.
    if (!((tend_new - t) * s.problem.dir > 0.0)) {
        if (s.problem.dir > 0.0) call.refuse<XE_RK_DIRECTION_POS>("t", t, "tend_new", tend_new, "tend_new", "t");
        else call.refuse<XE_RK_DIRECTION_NEG>("t", t, "tend_new", tend_new, "tend_new", "t");
        return;
    }
    // An infinite end lies in the right direction but fails here.
    if (!(distance >= shortest && std::isfinite(distance))) {
        call.refuse<XE_RK_STEP>("t", t, "tend_new", "tend_new", "t", distance, shortest);
        return;
    }
    s.problem.tend = tend_new;
    // The step that reached the old end is no longer the last one, so the integration can go on.
    s.progress.last = FALSE;
    call_of(s, RkFunction::reset) = call::succeeded;
    call.success();
}
