// What the check of derivatives found, as printout.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/e04.h"
#include "xel/internal/frame.h"

namespace xel::optim {

// The caller's derivatives at x.
struct CheckedDerivatives {
    Integer n;
    const double* x;
    Integer m;  // residuals, or 0 when the first matrix is the gradient of one objective
    MatrixView<const double> objective;
    Integer ncnlin;
    MatrixView<const double> constraints;
};

void report_check(const Xel_CheckSpec& spec, const CheckedDerivatives& derivatives, const Xel_Deriv_Check& record,
                  Xel_OutFile& output);

}  // namespace xel::optim
