// Systems with many zeros: the states turned until A and B (or C) are in Hessenberg form together.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// Turns A, n by n, to U A U' and B, n by m, to U B, so that B(i, j) = 0 for i > j and A(i, j) = 0 for i > j + m. u
// becomes U u unless it stands nowhere. Reversed and transposed views make the other forms.
void reduce_to_controller_form(Integer n, Integer m, const MatrixView<double>& a, const MatrixView<double>& b,
                               const MatrixView<double>& u);

}  // namespace xel::stats
