// Cholesky factors that share an array with their matrix: it keeps one triangle and the diagonal, the factor has the
// other triangle, and the reciprocals of its diagonal stand apart.
#pragma once

#include "linalg/factor/determinant.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// Factorises the matrix whose upper triangle is in a, and leaves the factor L beneath it. Returns 0 or the order k of
// the first leading minor that is not positive; then the columns before k are complete, and element k of the
// reciprocals is what was left of the diagonal element. A determinant is found if it is asked for.
Integer factorise_beside(Integer n, const MatrixView<double>& a, double reciprocals[],
                         ScaledDeterminant<double>* determinant = nullptr);

// Finds only the first n columns of L, but in all their rows.
template <class T>
Integer factorise_columns_beside(Integer n, Integer rows, const MatrixView<T>& a, double reciprocals[],
                                 ScaledDeterminant<double>* determinant = nullptr);

// Solves A X = B into B with a factor that stands beside its matrix: the lower one of A = L L*, or the upper one of
// A = U* U, in a row-major array that is only read.
template <class T>
void solve_beside(TriangleOption triangle, const MatrixView<const T>& factor, const double reciprocals[], Integer n,
                  Integer columns, const MatrixView<T>& b);

}  // namespace xel
