// All eigenvalues of a real symmetric or of a Hermitian matrix, and on request its eigenvectors.
#pragma once

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The matrix is row-major and given by its lower triangle. Both functions leave the eigenvalues in w, in ascending
// order, and return XE_NOERROR, XE_TOO_MANY_ITERATIONS or XE_ALLOC_FAIL. find_symmetric_eigenvalues destroys the lower
// triangle.
template <class T>
Integer find_symmetric_eigenvalues(Integer n, const MatrixView<T>& a, double w[]);

// Finds the orthonormal eigenvectors as well: as the columns of v, they take the place of the matrix.
template <class T>
Integer find_symmetric_eigensystem(Integer n, const MatrixView<T>& v, double w[]);

// Reports how a public function for these eigenproblems has ended.
void report_eigenproblem(const Report& report, Integer n, Integer outcome);

}  // namespace xel
