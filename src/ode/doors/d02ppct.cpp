// d02ppc: frees what the record of a Runge-Kutta integration holds.
#include "frame/workspace.hpp"
#include "ode/rk_record.hpp"

void d02ppc(Xel_RK_State* rkstate)
{
    if (!xel::ode::is_known(*rkstate)) return;
    xel::release(rkstate->work);
    xel::release(rkstate->interp_work);
    call_of(*rkstate, xel::ode::RkFunction::release) = xel::ode::call::released;
}
