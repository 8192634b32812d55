// Products and solutions with a triangular matrix and many columns or rows. Column-major callers pass the transposed
// problem: the other side and the other triangle, with the same transposition.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

template <class T>
struct TriangularMatrix {
    MatrixView<const T> at;
    TriangleOption uplo;
    TransposeOption trans;
    DiagonalOption diag;
};

// B := alpha op(A) B, or alpha B op(A) for the RightSide, where B has m rows and n columns.
template <class T>
void triangular_matrix_product(SideOption side, const TriangularMatrix<T>& a, Integer m, Integer n, T alpha,
                               const MatrixView<T>& b);

// Solves op(A) X = alpha B, or X op(A) = alpha B for the RightSide. X takes the place of B.
template <class T>
void triangular_matrix_solve(SideOption side, const TriangularMatrix<T>& a, Integer m, Integer n, T alpha,
                             const MatrixView<T>& b);

}  // namespace xel
