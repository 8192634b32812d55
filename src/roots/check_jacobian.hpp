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
    double* const directions[] = {vectors, vectors + std::ptrdiff_t{n}};
    double *const gradient = directions[1] + n, *const point = gradient + n, *const displaced_f = point + n;

    // Calls for the Jacobian, then for f; only the second call can stop the check.
    const auto evaluate = [&](const double* at, double* f_there, double* jacobian_there, Integer stride_there) {
        Integer flag = want::derivatives;
        system(n, at, f_there, jacobian_there, stride_there, &flag);
        flag = want::values;
        system(n, at, f_there, jacobian_there, stride_there, &flag);
        return flag;
    };
    const auto stopped = [&](Integer flag) { report.errnum(flag).error<XE_USER_STOP>(flag); };

    Integer flag = evaluate(x, f, jacobian, stride);
    if (flag < 0) return stopped(flag);
    gradient_of_squares(n, n, f, jacobian, stride, gradient);
    const double squares = dot(n, f, f);
    test_directions(n, directions[0], directions[1]);

    const double h = std::sqrt(precision);
    bool agree = true;
    for (const double* direction : directions) {
        if (n == 1 && direction == directions[0]) continue;  // it is zero
        for (Integer j = 0; j < n; ++j) point[j] = x[j] + h * direction[j];
        flag = evaluate(point, displaced_f, displaced_jacobian, n);
        if (flag < 0) return stopped(flag);
        const double slope = dot(n, direction, gradient);
        const double error = (dot(n, displaced_f, displaced_f) - squares) / h - slope;
        agree = agree && error * error < h * (slope * slope + 1.0);
    }
    if (!agree) return report.error<XE_DERIV_ERRORS>("");
    report.success();
}

}  // namespace xel::roots
