// d02pxc: the solution inside the last step of a Runge-Kutta integration.
#include "ode/rk_call.hpp"
#include "ode/rk_interpolant.hpp"

void d02pxc(Integer neq, double twant, Xel_SolDeriv reqest, Integer nwant, double yint[], double ypint[],
            Xel_ODE_System fcn, Xel_RK_State* rkstate, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::ode;
    Xel_RK_State& s = *rkstate;
    const RkCall call(RkFunction::interpolant, rk_name::interpolant, s, fail);
    if (!call.has_memory() || !call.follows_no_error() || !call.suits_one_step_task() || !call.follows_step()) return;
    // A call that failed may have left something else than slopes in the stages.
    if (last_call(s, RkFunction::one_step) > call::succeeded) {
        call.refuse<XE_PREV_CALL_INI>(rk_name::one_step, rk_name::setup);
        return;
    }
    if (!call.has_size(neq, "d02pvc")) return;
    // The tests run from left to right and stop at the first fault, so one message is given. A
    // valid nwant lies between 1 and neq.
    const bool is_valid = call.one_of("reqest", reqest, {Xel_Sol, Xel_Der, Xel_SolDer}) &&
                          call.at_most("nwant", nwant, "neq", neq) && call.at_least("nwant", nwant, 1) &&
                          (s.pair.has_interp || call.refuse<XE_RK_PX_METHOD>());
    // Faults in these arguments are recorded as a severe error of this call, unlike the refusals
    // above, which leave that entry to the tests themselves.
    if (!is_valid) {
        call_of(s, RkFunction::interpolant) = call::severe_error;
        return;
    }
    // A null pointer tells interpolate which half is not wanted, so the caller's array for that
    // half is not handed on.
    const Integer fault = interpolate({fcn, comm}, s, twant, nwant, reqest == Xel_Der ? nullptr : yint,
                                      reqest == Xel_Sol ? nullptr : ypint);
    if (fault == XE_NOERROR) return call.success();
    call_of(s, RkFunction::interpolant) = call::severe_error;
    call.error(fault);
}
