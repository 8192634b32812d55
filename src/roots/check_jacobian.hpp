// Checks the caller's Jacobian against the functions, in both forms that these may have.
#pragma once

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/promised_changes.hpp"
#include "roots/callers_system.hpp"

namespace xel::roots {

// Compares the changes of the functions along two directions with what their derivatives promise.
inline void check_jacobian(const Report& report, CallersSystem system, Integer n, const double x[], double f[],
                           double jacobian[], Integer stride)
{
    if (!report.above("n", n, 0) || !report.spans("tdfjac", stride, "n", n)) return;
    double *displaced_f = nullptr, *displaced_jacobian = nullptr;
    const WorkArrays memory(array(displaced_f, n), array(displaced_jacobian, n, n));
    optim::PromisedChanges changes({n, x}, n);
    if (!memory || !changes) return report.out_of_memory();

    // Calls for the Jacobian, then for f; only the second call can stop the check.
    Integer flag = 0;
    const auto evaluate = [&](const double* at, double* f_there, const MatrixView<double>& there) {
        for (const Integer wanted : {want::derivatives, want::values}) {
            flag = wanted;
            system(n, at, f_there, there.first, static_cast<Integer>(there.down), &flag);
        }
        return flag >= 0;
    };
    const MatrixView<double> here{jacobian, stride}, there{displaced_jacobian, n};
    Integer code = XE_USER_STOP;
    if (evaluate(x, f, here)) {
        // Elements of the Jacobian that the caller sets once and for all stand at the other point, too.
        copy_region(whole_matrix, n, n, here.first, here.down, there.first, there.down);
        const optim::DifferentiatedFunctions at_x{n, n, f, here}, at_other{n, n, displaced_f, there};
        changes.measure(at_x);
        code = optim::PromisedChanges::code_of(changes.follow_both(
            at_x, at_other, [&](const double* point) { return evaluate(point, displaced_f, there); }));
    }
    if (code == XE_USER_STOP) return report.errnum(flag).error<XE_USER_STOP>(flag);
    if (code == XE_DERIV_ERRORS) return report.error<XE_DERIV_ERRORS>("");
    report.success();
}

}  // namespace xel::roots
