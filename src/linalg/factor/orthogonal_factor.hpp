// The factorisation A = Q R by reflectors, and what is done with its Q = H(1) H(2) ... H(k), k reflectors whose vectors
// stand under the diagonal of the first k columns of an array. Real and complex, in either storage order.
#pragma once

#include <cstddef>

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel {

// Leaves R on and above the diagonal of the m by n array, the vectors beneath it and their min(m, n) scalars in tau.
template <class T>
void factorise_qr(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> tau);

// Puts the first n columns of Q in the place of the k vectors of its reflectors, k <= n <= m.
template <class T>
void form_orthogonal_factor(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, const MatrixView<T>& a,
                            Strided<const T> tau);

// Forms columns of Q after a factorisation that began with the last column: Q is H(k) ... H(1), its last n columns are
// wanted, and everything stands as it does above in an array whose rows and columns are reversed.
template <class T>
void form_reversed_factor(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, const MatrixView<T>& a,
                          Strided<const T> tau)
{
    form_orthogonal_factor<T>(m, n, k, a.reversed(m, n), tau.reversed(k));
}

// C := op(Q) C, or C op(Q) for the RightSide, where C has m rows and n columns. Any other trans than NoTranspose stands
// for Q^H.
template <class T>
void multiply_by_orthogonal_factor(SideOption side, TransposeOption trans, std::ptrdiff_t m, std::ptrdiff_t n,
                                   std::ptrdiff_t k, const MatrixView<const T>& v, Strided<const T> tau,
                                   const MatrixView<T>& c);

}  // namespace xel
