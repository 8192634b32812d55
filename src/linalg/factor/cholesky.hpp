// The Cholesky factorisation A = L L' of a positive-definite matrix, symmetric or Hermitian, and its inverse. Every
// function reads and writes a lower triangle only; what callers know as an upper one is the lower triangle of the
// transposed view.
#pragma once

#include "linalg/factor/determinant.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

template <class T>
MatrixView<T> as_lower(TriangleOption uplo, const MatrixView<T>& a)
{
    return uplo == LowerTriangle ? a : a.transposed();
}

// A becomes L. Returns 0, or the order k of the first leading minor that is not positive: the columns before k are
// complete then, and element (k, k) holds what was left of it. All pivots, including that one, are multiplied into a
// determinant if there is one.
template <class T>
Integer factorise_cholesky(Integer n, const MatrixView<T>& a, ScaledDeterminant<double>* determinant = nullptr);

// The same for a matrix that comes from data: false also where a row depends on those before it but for rounding
// errors, which are positive as often as not.
bool factorise_determined(Integer n, const MatrixView<double>& a);

// L becomes its inverse. Returns 0, or the first zero on its diagonal, from 1 on, and then nothing has changed. A unit
// diagonal isn't read.
Integer invert_lower_triangle(Integer n, const MatrixView<double>& a, DiagonalOption diag = NotUnitTriangular);
// L becomes the lower triangle of L' L.
void multiply_by_own_transpose(Integer n, const MatrixView<double>& a);
// L becomes the lower triangle of the inverse of L L', unless its diagonal has a zero, whose number is returned,
// counted from 1.
Integer invert_from_cholesky(Integer n, const MatrixView<double>& a);

}  // namespace xel
