// d02cjc: integrates smooth equations over a range.
#include "ode/adams_driver.hpp"

// Integrates only if is_valid() accepts the bundled arguments; it gets the report, which is
// therefore made first. The equations, output and g share one comm, so what one callback changes
// there the others see.
void d02cjc(Integer neq, Xel_ODE_System fcn, double* x, double y[], double xend, double tol, Xel_ErrorControl err_c,
            Xel_ODE_Output output, Xel_ODE_Stop g, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("d02cjc", fail);
    const xel::ode::OneCall call{.neq = neq,
                                 .x = *x,
                                 .y = y,
                                 .xend = xend,
                                 .tol = tol,
                                 .err_c = err_c,
                                 .output = {output, comm},
                                 .g = {g, comm}};
    if (call.is_valid(report)) integrate_smooth(report, call, {fcn, comm});
}
