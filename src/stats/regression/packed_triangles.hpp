// Triangular matrices packed column by column: their inverses, and the products with which covariances are made.
#pragma once

#include "xel/types.h"

namespace xel::stats {

// A becomes its inverse. With a zero on its diagonal it has none, and all becomes NaN.
void invert_packed(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[]);

// A becomes the triangle uplo of A' A.
void square_packed(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[]);

// An upper triangular R becomes the upper triangle of the inverse of R' R.
void invert_square_packed(Integer n, double r[]);

}  // namespace xel::stats
