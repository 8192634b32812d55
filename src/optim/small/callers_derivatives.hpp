// The checks of derivatives that callers supply, as the public functions and the solvers make them.
#pragma once

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/promised_changes.hpp"
#include "xel/e04.h"

namespace xel::optim {

// The checks leave everything at x in the caller's arrays. They return XE_NOERROR, XE_DERIV_ERRORS, XE_USER_STOP or
// XE_ALLOC_FAIL.
Integer check_jacobian(Xel_Residuals function, Integer m, const TestedPoint& at, double f[],
                       const MatrixView<double>& jacobian, Xel_Comm* comm);
Integer check_gradient(Xel_Objective function, const TestedPoint& at, double* f, double g[], Xel_Comm* comm);
Integer check_hessian(Xel_Objective function, Xel_SecondDerivatives hessian, const TestedPoint& at, double g[],
                      double hesl[], double hesd[], Xel_Comm* comm);

// v'Hv, where H has the diagonal hesd and beneath it hesl, row by row. product := what its lower triangle makes of v.
double curvature_along(std::ptrdiff_t n, const double hesl[], const double hesd[], const double v[], double product[]);

// Reports how a check ended, unless with success; returns whether it did.
bool passes(const Report& report, Integer code, const Xel_Comm& comm);

}  // namespace xel::optim
