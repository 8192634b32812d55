// The reduction H = Q^H A Q of a row-major matrix to upper Hessenberg form by reflectors, real and complex.
#pragma once

#include <algorithm>
#include <cstddef>
#include <optional>

#include "linalg/factor/balancing.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// Leaves H and, beneath its subdiagonal, the vectors of the reflectors H(first), ..., H(end - 2); their scalars go to
// the same elements of tau. work has room for n elements at least; some multiples more, 32 at best, make it faster.
template <class T>
void reduce_to_hessenberg(std::ptrdiff_t n, ActiveRange active, const MatrixView<T>& a, T* tau, T* work,
                          std::ptrdiff_t room);

// Sets the other elements of tau, of which there are n - 1, to zero.
template <class T>
void clear_unused_scalars(std::ptrdiff_t n, ActiveRange active, T* tau)
{
    if (n < 2) return;
    std::fill_n(tau, active.first, T{});
    std::fill(tau + active.end - 1, tau + n - 1, T{});
}

// C := op(Q) C, or C op(Q) for the RightSide, where C has m rows and n columns, and a and tau are what the reduction
// left.
template <class T>
void multiply_by_hessenberg_factor(SideOption side, TransposeOption trans, std::ptrdiff_t m, std::ptrdiff_t n,
                                   ActiveRange active, const MatrixView<const T>& a, Strided<const T> tau,
                                   const MatrixView<T>& c)
{
    const std::ptrdiff_t next = active.first + 1, k = active.end - next;
    if (k <= 0) return;
    const bool left = side == LeftSide;
    multiply_by_orthogonal_factor<T>(side, trans, left ? k : m, left ? n : k, k, a.from(next, active.first),
                                     tau + active.first, left ? c.from(next, 0) : c.from(0, next));
}

// Reduces the first count columns of a matrix with n rows, whose column j has its subdiagonal element in row k + j, to
// upper Hessenberg form. Returns T of their block reflector I - V T V^H, and Y = A V T. A contiguous scratch of n
// elements makes it faster.
template <class T>
void reduce_hessenberg_panel(std::ptrdiff_t n, std::ptrdiff_t k, std::ptrdiff_t count, const MatrixView<T>& a, T* tau,
                             const MatrixView<T>& t, const MatrixView<T>& y, std::optional<Strided<T>> scratch = {});

}  // namespace xel
