// d02pdc: takes one step of a Runge-Kutta integration.
#include "ode/rk_call.hpp"

void d02pdc(Integer neq, Xel_ODE_System fcn, double* tnow, double yout[], double ypout[], Xel_RK_State* rkstate,
            Xel_Comm* comm, XelError* fail)
{
    using namespace xel::ode;
    const RkCall call(RkFunction::one_step, rk_name::one_step, *rkstate, fail);
    // The tests stop at the first one that fails, and no step is taken then.
    if (!call.follows_setup() || !call.suits_one_step_task() ||
        !call.can_go_on(RkFunction::one_step, rk_name::one_step) || !call.has_size(neq) || !call.has_memory())
        return;

    const RkOutcome outcome = take_step({fcn, comm}, *rkstate, tnow, yout, ypout);
    switch (outcome.ending) {
        case RkEnding::refused:
            // A refusal is reported with the end of the range.
            return call.error<XE_RK_PDC_TEND>(rkstate->problem.tend);
        case RkEnding::many_stops:
            return call.error<XE_RK_PDC_POINTS>();
        case RkEnding::many_evaluations:
            // The count comes from the outcome of this one step, whereas d02pcc reports the count
            // saved in the record.
            return call.warning<XW_RK_TOO_MANY>(outcome.evaluations);
        default:
            return call.report_outcome(outcome, "tnow");
    }
}
