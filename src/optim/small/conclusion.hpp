// How the solvers of this folder tell what became of a run.
#pragma once

#include "optim/options/solver_call.hpp"

namespace xel::optim {

inline void conclude(const SolverCall<Xel_Optim_Options>& call, Integer code, const Report& report)
{
    if (!call.stopped_by_user()) {
        if (code == XW_TOO_MANY_ITER) report.warning<XW_TOO_MANY_ITER>(call.options.iter);
        else if (code == XE_DERIV_ERRORS) report.error<XE_DERIV_ERRORS>("");
        else if (code != XE_NOERROR && code != call.output.status) report.error(code);
    }
    call.finish();
}

}  // namespace xel::optim
