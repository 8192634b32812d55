#include "optim/small/callers_derivatives.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "optim/small/callers_objective.hpp"
#include "optim/small/derivative_check.hpp"

namespace xel::optim {

double curvature_along(std::ptrdiff_t n, const double hesl[], const double hesd[], const double v[], double product[])
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double beside = dot(i, hesl + i * (i - 1) / 2, v);
        product[i] = hesd[i] * v[i] + beside;
        sum += v[i] * (product[i] + beside);
    }
    return sum;
}

Integer check_jacobian(Xel_Residuals function, Integer m, Integer n, const double x[], double f[],
                       const MatrixView<double>& jacobian, Xel_Comm* comm)
{
    double *g, *directions, *displaced_f, *displaced_jacobian;
    const WorkArrays memory(array(g, n), array(directions, 3, n), array(displaced_f, m),
                            array(displaced_jacobian, m, n));
    if (!memory) return XE_ALLOC_FAIL;
    const auto evaluate = [&](const double at[], double values[], double derivatives[], std::ptrdiff_t stride) {
        comm->flag = 2;
        ++comm->nfun;
        function(m, n, at, values, derivatives, static_cast<Integer>(stride), comm);
        comm->first = FALSE;
        return comm->flag >= 0;
    };
    if (!evaluate(x, f, jacobian.first, jacobian.down)) return XE_USER_STOP;
    gradient_of_squares(m, n, f, jacobian.first, static_cast<Integer>(jacobian.down), g);
    return check_slopes(n, x, dot(m, f, f), g, directions, [&](const double point[], double& sum) {
        const bool go_on = evaluate(point, displaced_f, displaced_jacobian, n);
        sum = dot(m, displaced_f, displaced_f);
        return go_on;
    });
}

Integer check_gradient(Xel_Objective function, Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
{
    double *directions, *displaced_g;
    const WorkArrays memory(array(directions, 3, n), array(displaced_g, n));
    if (!memory) return XE_ALLOC_FAIL;
    const CallersObjective objective{function, n, comm};
    if (!objective.value_and_gradient(x, *f, g)) return XE_USER_STOP;
    return check_slopes(n, x, *f, g, directions, [&](const double point[], double& value) {
        return objective.value_and_gradient(point, value, displaced_g);
    });
}

// Compares v'Hv with differences of the slope along v.
Integer check_hessian(Xel_Objective function, Xel_SecondDerivatives hessian, Integer n, const double x[], double g[],
                      double hesl[], double hesd[], Xel_Comm* comm)
{
    double *directions, *displaced_g, *product;
    const WorkArrays memory(array(directions, 3, n), array(displaced_g, n), array(product, n));
    if (!memory) return XE_ALLOC_FAIL;
    const auto gradient = [&](const double at[], double there[]) {
        double f = 0.0;
        comm->flag = 2;
        function(n, at, &f, there, comm);
        return comm->flag >= 0;
    };
    if (!gradient(x, g)) return XE_USER_STOP;
    std::copy_n(g, n, hesd);
    hessian(n, x, hesl, hesd, comm);
    if (comm->flag < 0) return XE_USER_STOP;

    const Integer code = along_test_directions(n, x, directions, [&](const double v[], const double point[], double h) {
        if (!gradient(point, displaced_g)) return XE_USER_STOP;
        const double curvature = curvature_along(n, hesl, hesd, v, product);
        const double difference = (dot(n, v, displaced_g) - dot(n, v, g)) / h;
        const double tolerance = std::sqrt(h) * (1.0 + std::fabs(curvature));
        const bool agrees = std::isfinite(curvature) && std::fabs(curvature - difference) <= tolerance;
        return agrees ? XE_NOERROR : XE_DERIV_ERRORS;
    });
    if (code == XE_NOERROR) comm->flag = 0;
    return code;
}

bool passes(const Report& report, Integer code, const Xel_Comm& comm)
{
    switch (code) {
        case XE_NOERROR:
            return true;
        case XE_USER_STOP:
            report.errnum(comm.flag).error<XE_USER_STOP>(comm.flag);
            break;
        case XE_DERIV_ERRORS:
            report.error<XE_DERIV_ERRORS>("");
            break;
        default:
            report.error(code);
    }
    return false;
}

}  // namespace xel::optim
