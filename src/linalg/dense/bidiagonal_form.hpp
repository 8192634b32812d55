// The real upper bidiagonal form B of a square matrix A = Q B P^H, real or complex, by reflectors.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// The factors as the reduction leaves them. The vectors of Q stand under the diagonal in the columns of a, those of
// P^H right of the superdiagonal in its rows; what is between them has no meaning.
template <class T>
struct BidiagonalFactors {
    std::ptrdiff_t n;
    MatrixView<T> a;  // contiguous rows
    T* left;          // the scalars of either, n each
    T* right;
};

// d receives the diagonal of B and e the n - 1 elements above it. The largest element of A is in range, as by
// working_scale.hpp. False: no memory, and nothing was done.
template <class T>
[[nodiscard]] bool reduce_to_bidiagonal(const BidiagonalFactors<T>& factors, double d[], double e[]);

// b := Q^H b
template <class T>
void multiply_by_left_factor(const BidiagonalFactors<T>& factors, std::ptrdiff_t columns, const MatrixView<T>& b);

// Either factor may take the place of the vectors, once the other one is no longer needed.
template <class T>
void form_left_factor(const BidiagonalFactors<T>& factors, const MatrixView<T>& q);
template <class T>
void form_right_factor(const BidiagonalFactors<T>& factors, const MatrixView<T>& p_adjoint);

}  // namespace xel
