// Products with a vector for matrices in any orientation.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel {

// y := alpha op(A) x + beta y, where the rows or the columns of A are contiguous, in either direction. A
// ConjugateTranspose of Complex matrices needs contiguous rows.
template <class T>
void multiply(TransposeOption trans, std::ptrdiff_t rows, std::ptrdiff_t columns, T alpha, MatrixView<const T> a,
              Strided<const T> x, T beta, Strided<T> y)
{
    if (rows == 0 || columns == 0) return;
    const bool plain = trans == NoTranspose;
    if (a.down < 0) {
        a = a.upside_down(rows);
        if (plain) y = y.reversed(rows);
        else x = x.reversed(rows);
    }
    if (a.across < 0) {
        a = a.transposed().upside_down(columns).transposed();
        if (plain) x = x.reversed(columns);
        else y = y.reversed(columns);
    }
    if (a.across == 1) general_product(trans, {a.first, a.down, rows, columns, rows, columns}, alpha, x, beta, y);
    else general_product(other_transpose(trans), {a.first, a.across, columns, rows, columns, rows}, alpha, x, beta, y);
}

}  // namespace xel
