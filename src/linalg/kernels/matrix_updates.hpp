// Rank-k and rank-2k updates of a symmetric or Hermitian matrix C with n rows. Only its triangle uplo is read and
// written. Column-major callers pass the transposed problem.
#pragma once

#include "linalg/kernels/product_sums.hpp"

namespace xel {

// C := alpha A A' + beta C for a stored array A with n rows (NoTranspose), else C := alpha A' A + beta C for one with k
// rows. For a Hermitian C the prime conjugates as well, and alpha and beta are real.
template <class T>
struct RankUpdate {
    TriangleOption uplo;
    bool transposed, hermitian;
    Integer n, k;
    T alpha, beta;
    MatrixView<T> c;
};
template <class T>
void rank_k_update(const RankUpdate<T>& update, const MatrixView<const T>& a);

// C := alpha A B' + alpha B A' + beta C, or C := alpha A' B + alpha B' A + beta C; for a Hermitian C the second alpha
// is conjugated, and beta is real.
template <class T>
void rank_2k_update(const RankUpdate<T>& update, const MatrixView<const T>& a, const MatrixView<const T>& b);

}  // namespace xel
