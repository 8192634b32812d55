// The triangular factor of a symmetric matrix that may be singular.
#pragma once

#include <cmath>
#include <cstddef>
#include <utility>

#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

// Exchanges rows and columns k < l of a symmetric matrix whose upper triangle is stored.
inline void exchange_symmetrically(const MatrixView<double>& h, std::ptrdiff_t order, std::ptrdiff_t k,
                                   std::ptrdiff_t l)
{
    for (std::ptrdiff_t i = 0; i < k; ++i) std::swap(h(i, k), h(i, l));
    std::swap(h(k, k), h(l, l));
    for (std::ptrdiff_t i = k + 1; i < l; ++i) std::swap(h(k, i), h(i, l));
    for (std::ptrdiff_t j = l + 1; j < order; ++j) std::swap(h(k, j), h(l, j));
}

// P'HP = R'R by the Cholesky factorisation, with the largest diagonal element left as the next pivot. It ends where
// that isn't above threshold(k, l), for element l and k rows of R: returns their number. exchange(k, l) is told of each
// exchange.
template <class Threshold, class Exchange>
std::ptrdiff_t factorise_semidefinite(const MatrixView<double>& h, std::ptrdiff_t order, Threshold threshold,
                                      Exchange exchange)
{
    for (std::ptrdiff_t k = 0; k < order; ++k) {
        const std::ptrdiff_t pivot = k + index_of_largest(order - k, {&h(k, k), h.down + 1});
        if (!(h(pivot, pivot) > threshold(k, pivot))) return k;
        if (pivot != k) {
            exchange_symmetrically(h, order, k, pivot);
            exchange(k, pivot);
        }
        const double root = h(k, k) = std::sqrt(h(k, k));
        const std::ptrdiff_t left = order - k - 1;
        if (left == 0) break;
        double* const row = &h(k, k) + 1;
        divide(left, root, row);
        symmetric_rank_one_update<double>({&h(k + 1, k + 1), h.down + 1, 0, 1, left, left, true}, -1.0, row);
    }
    return order;
}

}  // namespace xel::optim
