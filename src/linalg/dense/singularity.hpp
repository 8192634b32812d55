// Whether a matrix is singular, as far as the rounding errors in its factors let one tell.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Numbers between 1/2 and 3/2 that have nothing to do with any matrix: right-hand sides that bring out what is
// singular.
inline double irregular_number(Integer i)
{
    const double x = 0.6180339887498949 * (i + 1);
    return 0.5 + (x - static_cast<Integer>(x));
}

// Judges a matrix by its factors P A = L U, row-major, as factorise_lu() leaves them when it has found all pivots: one
// that is nothing but rounding errors may have passed. Matrices of condition 1e13 are regular, however their rows and
// columns are scaled. Returns XE_NOERROR, XE_SINGULAR or XE_ALLOC_FAIL.
template <class T>
Integer judge_factors(Integer n, const MatrixView<const T>& factors);

}  // namespace xel
