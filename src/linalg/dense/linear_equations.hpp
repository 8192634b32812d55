// Square systems of linear equations from the matrix to the solution, and inverses. The functions return XE_NOERROR or
// the code of their failure.
#pragma once

#include "linalg/dense/refinement.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Factorises P A = L U in the place of A; the rows exchanged are counted from 1. XE_SINGULAR: a step found no pivot.
template <class T>
Integer factorise_general(Integer n, const MatrixView<T>& a, Integer pivots[]);

// Factorises a row-major A in the same way; factors that are nothing but rounding errors are XE_SINGULAR, too.
template <class T>
Integer factorise_regular(Integer n, const MatrixView<T>& a, Integer pivots[]);

// Solves A X = B for a row-major A, which is replaced by its factors, as B is by X.
template <class T>
Integer solve_general(Integer n, Integer columns, const MatrixView<T>& a, const MatrixView<T>& b);

// The inverse of A, both row-major. A is replaced by its factors.
Integer invert_general(Integer n, const MatrixView<double>& a, const MatrixView<double>& inverse);

// Solutions to the last digits (refinement.hpp) with the factors of factorise_general(), or with the Cholesky factor
// that stands beneath the upper triangle of A (cholesky_beside.hpp).
Integer refine_general(const RefinedSystem& system, const MatrixView<const double>& factors, const Integer pivots[],
                       Integer& passes);
Integer refine_definite(const RefinedSystem& system, const double reciprocals[], Integer& passes);

}  // namespace xel
