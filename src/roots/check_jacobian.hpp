// Checks the caller's Jacobian against his functions, for both forms of his function.
#pragma once

#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/small/derivative_check.hpp"
#include "roots/callers_system.hpp"

namespace xel::roots {

// Compares the derivative of the sum of squares along two directions with its differences.
inline void check_jacobian(const Report& report, CallersSystem system, Integer n, const double x[], double f[],
                           double jacobian[], Integer stride)
{
    if (!report.above("n", n, 0) || !report.spans("tdfjac", stride, "n", n)) return;
    const Workspace<double> vectors(5, n), displaced_jacobian(n, n);
    if (!vectors || !displaced_jacobian) return report.out_of_memory();
    double *const directions = vectors, *const gradient = directions + 3 * std::ptrdiff_t{n},
                  *const displaced_f = gradient + n;

    // Calls for the Jacobian, then for f; only the second call can stop the check.
    Integer flag = 0;
    const auto evaluate = [&](const double* at, double* f_there, double* jacobian_there, Integer stride_there) {
        flag = want::derivatives;
        system(n, at, f_there, jacobian_there, stride_there, &flag);
        flag = want::values;
        system(n, at, f_there, jacobian_there, stride_there, &flag);
        return flag >= 0;
    };
    const auto displaced = [&](const double* point, double& sum) {
        const bool go_on = evaluate(point, displaced_f, displaced_jacobian, n);
        sum = dot(n, displaced_f, displaced_f);
        return go_on;
    };

    Integer code = XE_USER_STOP;
    if (evaluate(x, f, jacobian, stride)) {
        optim::gradient_of_squares(n, n, f, jacobian, stride, gradient);
        code = optim::check_slopes(n, x, dot(n, f, f), gradient, directions, displaced);
    }
    if (code == XE_USER_STOP) return report.errnum(flag).error<XE_USER_STOP>(flag);
    if (code == XE_DERIV_ERRORS) return report.error<XE_DERIV_ERRORS>("");
    report.success();
}

}  // namespace xel::roots
