// Singular value decompositions A = Q S P^H of triangular and of general matrices, real and complex.
#pragma once

#include "linalg/dense/bidiagonal_svd.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel {

// Right-hand sides, which become Q^H b.
template <class T>
struct RightHandSides {
    Integer columns = 0;
    MatrixView<T> b = {};
};

// A factor that is wanted receives its vectors there.
template <class T>
struct WantedFactor {
    bool wanted = false;
    T* vectors = nullptr;
    std::ptrdiff_t stride = 0;
};

// sv receives the singular values in descending order; e has room for n - 1 elements. With infinities and NaNs nothing
// converges, and the values become NaNs.

// Decomposes an upper triangular matrix of order n > 0. P^H takes its place if wanted; otherwise what is beneath the
// diagonal is not touched.
template <class T>
BidiagonalOutcome triangular_svd(Integer n, T* a, std::ptrdiff_t stride, const RightHandSides<T>& right,
                                 const WantedFactor<T>& q, double sv[], bool want_p, double e[]);

// Decomposes an m by n matrix, m > 0 and n > 0. Only min(m, n) columns of Q and rows of P^H are formed. For m >= n, Q
// takes the place of a and P^H that of p_adjoint, but if Q isn't wanted, that of the first rows of a. For m < n, P^H
// takes the place of a, and Q that of q.
template <class T>
BidiagonalOutcome general_svd(Integer m, Integer n, T* a, std::ptrdiff_t stride, const RightHandSides<T>& right,
                              const WantedFactor<T>& q, double sv[], const WantedFactor<T>& p_adjoint, double e[]);

}  // namespace xel
