// The QL algorithm with explicit shifts for a symmetric tridiagonal matrix. d holds its diagonal, and e[1], ...,
// e[n-1] what is beneath it; e is destroyed.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The iterations that all eigenvalues of a matrix of order n may take together.
constexpr std::ptrdiff_t most_iterations(Integer n) { return std::ptrdiff_t{30} * n; }

// Both functions below return whether all eigenvalues were found. accuracy is that of the convergence test. After a
// failure d begins with the eigenvalues that were found.

// d becomes the eigenvalues in ascending order.
bool find_eigenvalues(Integer n, double accuracy, double d[], double e[]);

// d becomes the eigenvalues in ascending order, and the columns of z, which has n rows, become the eigenvectors of Z T
// Z'. After a failure the eigenvalues have the order in which they were found.
template <class T>
bool find_eigensystem(Integer n, double accuracy, double d[], double e[], const MatrixView<T>& z);

}  // namespace xel
