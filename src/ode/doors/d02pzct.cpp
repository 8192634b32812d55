// d02pzc: the assessed true error of a Runge-Kutta integration.
#include "ode/rk_assessment.hpp"
#include "ode/rk_call.hpp"

void d02pzc(Integer neq, double rms_err[], double* max_err, double* t_max_err, Xel_RK_State* rkstate, XelError* fail)
{
    using namespace xel::ode;
    Xel_RK_State& s = *rkstate;
    const RkCall call(RkFunction::assessment, rk_name::assessment, s, fail);
    if (!call.has_memory() || !call.follows_no_error()) return;
    // The mark is set at the end of this function, after the one look allowed when the integration
    // has ended for good.
    if (last_call(s, RkFunction::assessment) == call::outdated) {
        call.refuse<XE_PREV_CALL_INI>(rk_name::assessment, rk_name::setup);
        return;
    }
    if ((is_known(s) && !call.has_size(neq)) || !call.follows_step()) return;
    if (!s.assessment.errass_on) {
        call.refuse<XE_ERRASS_REQ>(rk_name::setup);
        return;
    }
    // n_ok is the divisor of the mean below, so it must not be zero.
    if (s.progress.n_ok == 0) {
        call.refuse<XE_RK_NOSTEP>();
        return;
    }

    *max_err = s.assessment.max_err;
    *t_max_err = s.assessment.t_max_err;
    const RkSecondary second(s);
    // The sums hold squares added up over the accepted steps. A sum of 0.08 after 2 steps gives
    // sqrt(0.04) = 0.2.
    for (Integer k = 0; k < neq; ++k) rms_err[k] = std::sqrt(second.sums[k] / s.progress.n_ok);
    // After a failure for good there is one look at the results.
    const bool has_ended = ended_for_good(last_call(s, RkFunction::one_step));
    call_of(s, RkFunction::assessment) = has_ended ? call::outdated : call::succeeded;
    call.success();
}
