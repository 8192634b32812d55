// All eigenvalues of a real symmetric or of a Hermitian matrix, and on request its eigenvectors.
#pragma once

#include "frame/report.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// The matrix is row-major and given by its lower triangle. Both leave the eigenvalues in w, in ascending order, and
// return XE_NOERROR, XE_TOO_MANY_ITERATIONS or XE_ALLOC_FAIL. This one destroys the lower triangle.
template <class T>
Integer find_symmetric_eigenvalues(Integer n, const MatrixView<T>& a, double w[]);

// The orthonormal eigenvectors take the place of the matrix, as the columns of v.
template <class T>
Integer find_symmetric_eigensystem(Integer n, const MatrixView<T>& v, double w[]);

// The end of a public function.
void report_eigenproblem(const Report& report, Integer n, Integer outcome);

}  // namespace xel
