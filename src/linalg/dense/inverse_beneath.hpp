// The inverse of a symmetric positive-definite matrix, in an array with one row more than the matrix: that is given by
// its upper triangle in the first rows, and the lower triangle of the inverse comes to stand beneath it, one row
// further down.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Finds the inverse. Returns whether the matrix is positive-definite and its inverse in range; if not, the place of the
// inverse is destroyed.
bool invert_beneath(Integer n, const MatrixView<double>& a);

// Whether such an inverse is that of a singular matrix, whose last pivot was no more than rounding errors. Matrices of
// condition 1e14 are regular, however their rows and columns are scaled.
bool is_inverse_of_rounding_errors(Integer n, const MatrixView<const double>& a);

// Corrects the inverse beneath its matrix until the corrections are at most 2 accuracy, relative to the largest
// elements, and counts the steps. Returns false when one of them is more than half as large as the one before, or than
// 1, and for the inverse of a singular matrix. residual receives I - A X of the last step and correction, with n
// elements, that of the last row.
bool refine_inverse(Integer n, double accuracy, const MatrixView<double>& a, const MatrixView<double>& residual,
                    double correction[], Integer& steps);

}  // namespace xel
