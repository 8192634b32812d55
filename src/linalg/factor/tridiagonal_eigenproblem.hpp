// The eigenvalues and eigenvectors of a symmetric tridiagonal matrix by QL and QR iterations.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Both functions below take the diagonal d and the n - 1 elements e beside it. They leave the eigenvalues in d, in
// ascending order, and destroy e. The return value is 0, or the number of elements of e that had not vanished when the
// iterations were used up; d is not sorted then.

Integer tridiagonal_eigenvalues(Integer n, double d[], double e[]);

// The columns of z, which has n rows, become the eigenvectors of Z T Z'; the first of the largest elements of each is
// positive.
Integer tridiagonal_eigensystem(Integer n, double d[], double e[], const MatrixView<double>& z);

}  // namespace xel
