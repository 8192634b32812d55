// The Cholesky factorisation of a matrix whose triangle uplo is packed column by column: A = U' U or A = L L'.
#pragma once

#include "linalg/kernels/stored_lines.hpp"
#include "xel/types.h"

namespace xel {

// The columns of the packed triangle as the lines of a triangle.
template <class T>
Triangle<T> packed_columns(TriangleOption uplo, Integer n, T* ap)
{
    return packed_triangle(other_triangle(uplo), n, ap);
}

// The first zero on the diagonal, from 1 on, or 0; always 0 for a unit triangle, whose diagonal isn't read.
Integer zero_on_packed_diagonal(TriangleOption uplo, DiagonalOption diag, Integer n, const double ap[]);

// Factorises the matrix. Returns 0, or the order k of the first leading minor that is not positive; what was left of
// element (k, k) stands in its place.
Integer factorise_packed(TriangleOption uplo, Integer n, double ap[]);

// Solves op(A) X = B into the column-major B for a triangular A.
void solve_packed_triangle(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer columns,
                           const double ap[], double b[], Integer ldb);

// A triangle becomes its inverse, unless its diagonal has a zero, whose number is returned, counted from 1.
Integer invert_packed_triangle(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[]);
// U becomes U U', or L becomes L' L.
void multiply_packed_by_own_transpose(TriangleOption uplo, Integer n, double ap[]);

}  // namespace xel
