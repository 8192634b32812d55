/*
 * Checks derivatives that a caller's functions supply against the way the values change between x
 * and displaced points. The functions are evaluated at x into the caller's arrays and at displaced
 * points into arrays of the check's own, and PromisedChanges compares the two. A gradient is
 * checked as a Jacobian of one row. Second derivatives are checked through the slope along the
 * step, whose derivatives are H times the step. A negative comm->flag after a call ends the check.
 */
#include "optim/small/callers_derivatives.hpp"

#include <algorithm>
#include <functional>

#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

// Row i of hesl has i elements and starts at i(i-1)/2. An element beneath the diagonal counts
// twice in the sum, through product[i] and through beside, but once in product. With hesd = {2,
// 3}, hesl = {1} and v = {1, 1}, product becomes {2, 4} and the sum 2 + 5 = 7.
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

namespace {

// call(x, values, derivatives) calls the functions.
template <class Call>
Integer check(Integer m, const TestedPoint& at, double f[], const MatrixView<double>& jacobian, Xel_Comm* comm,
              Call call)
{
    const Integer n = at.n;
    double *displaced_f = nullptr, *displaced_jacobian = nullptr;
    const WorkArrays memory(array(displaced_f, m), array(displaced_jacobian, m, n));
    PromisedChanges changes(at, m);
    if (!memory || !changes) return XE_ALLOC_FAIL;
    const auto evaluate = [&](const double x[], double values[], const MatrixView<double>& derivatives) {
        // Set anew for each call, so that a negative value afterwards comes from this one.
        comm->flag = 2;
        ++comm->nfun;
        call(x, values, derivatives);
        comm->first = FALSE;
        return comm->flag >= 0;
    };
    if (!evaluate(at.x, f, jacobian)) return XE_USER_STOP;
    const MatrixView<double> there{displaced_jacobian, n};
    // Elements that the caller sets once and for all stand there, too.
    copy_region(whole_matrix, m, n, jacobian.first, jacobian.down, there.first, there.down);
    const DifferentiatedFunctions here{m, n, f, jacobian};
    changes.measure(here);
    return PromisedChanges::code_of(
        changes.follow_both(here, DifferentiatedFunctions{m, n, displaced_f, there},
                            [&](const double x[]) { return evaluate(x, displaced_f, there); }));
}

}  // namespace

Integer check_jacobian(Xel_Residuals function, Integer m, const TestedPoint& at, double f[],
                       const MatrixView<double>& jacobian, Xel_Comm* comm)
{
    return check(m, at, f, jacobian, comm, [&](const double x[], double values[], const MatrixView<double>& found) {
        // The distance between rows goes along, since it is n in the array for displaced points
        // but may differ in the caller's.
        function(m, at.n, x, values, found.first, static_cast<Integer>(found.down), comm);
    });
}

Integer check_gradient(Xel_Objective function, const TestedPoint& at, double* f, double g[], Xel_Comm* comm)
{
    return check(1, at, f, {g, at.n}, comm, [&](const double x[], double* value, const MatrixView<double>& found) {
        function(at.n, x, value, found.first, comm);
    });
}

namespace {

// What a gradient and second derivatives say of the slope along a step: its value there, and its derivatives.
struct SlopeAlong {
    double value;
    double* derivatives;

    void take(Integer n, const double step[], const double g[], const double hesl[], const double hesd[])
    {
        value = dot(n, step, g);
        // Row i gives its own element and, by symmetry, adds to those before it, so the rows must
        // come in ascending order. With hesd = {2, 3}, hesl = {1} and step = {1, 1}, the first row
        // sets 2, and the second sets 4 and raises the 2 to 3.
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const double* const beside = hesl + i * (i - 1) / 2;
            derivatives[i] = hesd[i] * step[i] + dot(i, beside, step);
            axpy(i, step[i], beside, derivatives);
        }
    }
    // The result points into this object: it shows what a later take() writves, and the object
    // must outlive it.
    DifferentiatedFunctions function(Integer n) const { return {1, n, &value, {derivatives, n}}; }
};

}  // namespace

Integer check_hessian(Xel_Objective function, Xel_SecondDerivatives hessian, const TestedPoint& at, double g[],
                      double hesl[], double hesd[], Xel_Comm* comm)
{
    const Integer n = at.n;
    const std::ptrdiff_t beneath = std::ptrdiff_t{n} * (n - 1) / 2;
    SlopeAlong here{}, there{};
    double *displaced_g = nullptr, *displaced_hesl = nullptr, *displaced_hesd = nullptr, *step = nullptr;
    const WorkArrays memory(array(here.derivatives, n), array(there.derivatives, n), array(displaced_g, n),
                            array(displaced_hesl, beneath), array(displaced_hesd, n), array(step, n));
    PromisedChanges changes(at, 1);
    if (!memory || !changes) return XE_ALLOC_FAIL;
    double f = 0.0, displaced_f = 0.0;
    const auto gradient = [&](const double x[], double& value, double found[]) {
        comm->flag = 2;
        function(n, x, &value, found, comm);
        return comm->flag >= 0;
    };
    const auto second_derivatives = [&](const double x[], const double g_there[], double found_l[], double found_d[]) {
        // The second derivatives' function finds the gradient at x in the array for the diagonal.
        std::copy_n(g_there, n, found_d);
        hessian(n, x, found_l, found_d, comm);
        return comm->flag >= 0;
    };
    if (!gradient(at.x, f, g) || !second_derivatives(at.x, g, hesl, hesd)) return XE_USER_STOP;
    const auto displaced = [&](const double x[]) {
        if (!gradient(x, displaced_f, displaced_g)) return false;
        std::transform(x, x + n, at.x, step, std::minus<>());
        // The slope at x depends on the step as well, so it is formed anew for each displaced
        // point.
        here.take(n, step, g, hesl, hesd);
        std::copy_n(hesl, beneath, displaced_hesl);
        if (!second_derivatives(x, displaced_g, displaced_hesl, displaced_hesd)) return false;
        there.take(n, step, displaced_g, displaced_hesl, displaced_hesd);
        return true;
    };
    // The slopes have no value before there is a step, so F and its gradient are measured instead.
    changes.measure(DifferentiatedFunctions{1, n, &f, {g, n}});
    const Integer code = PromisedChanges::code_of(changes.follow_both(here.function(n), there.function(n), displaced));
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
