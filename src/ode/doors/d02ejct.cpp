// d02ejc: integrates stiff equations over a range.
#include "ode/stiff_driver.hpp"

// Takes the same path as d02cjc, with the stiff driver and a Jacobian in addition. jac is handed
// over beside the bundle, as OneCall is given no place for it, and it shares comm with the other
// callbacks.
void d02ejc(Integer neq, Xel_ODE_System fcn, Xel_ODE_Jacobian jac, double* x, double y[], double xend, double tol,
            Xel_ErrorControl err_c, Xel_ODE_Output output, Xel_ODE_Stop g, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("d02ejc", fail);
    const xel::ode::OneCall call{.neq = neq,
                                 .x = *x,
                                 .y = y,
                                 .xend = xend,
                                 .tol = tol,
                                 .err_c = err_c,
                                 .output = {output, comm},
                                 .g = {g, comm}};
    if (call.is_valid(report)) integrate_stiff(report, call, {fcn, comm}, jac, comm);
}
