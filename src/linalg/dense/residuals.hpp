// What an approximate solution leaves of a system of equations.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

struct SquareMatrix {
    MatrixView<const double> at;
    bool symmetric = false;  // then only its upper triangle is read
};

// r := B - A X, each element summed in twice the working precision as PairSum does it, and rounded once.
void find_residuals(const SquareMatrix& a, Integer n, Integer columns, const MatrixView<const double>& b,
                    const MatrixView<const double>& x, const MatrixView<double>& r);

}  // namespace xel
