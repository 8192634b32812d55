// Triangular systems whose solution may be out of range: op(A) x = scale b with a scale that keeps it, and every value
// on the way, within.
#pragma once

#include "linalg/kernels/matrix_triangular.hpp"

namespace xel {

// The sums of the sizes of the elements beside the diagonal, column by column, where |re| + |im| is the size of a
// complex number.
template <class T>
void measure_columns(const TriangularMatrix<T>& a, Integer n, double column_sums[]);

// Solves into x, which holds b, for a row-major A, and returns the scale. When A has a zero on its diagonal, that is 0
// and x a nonzero solution of op(A) x = 0. The column sums are changed on the way and restored.
template <class T>
double solve_scaled(const TriangularMatrix<T>& a, Integer n, T x[], double column_sums[]);

}  // namespace xel
