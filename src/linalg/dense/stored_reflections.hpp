// The orthogonal factor Q = P(0) P(1) ... P(n-1) of a QR factorisation as the public functions store it, real and
// complex, in either storage order. The RQ factorisations are the same seen from the other end (rq_factorisation.hpp).
//
// Each P is a Householder reflection I - u u' with u = (0, ..., 0, zeta, z): z stands beneath the diagonal of its
// column, and zeta (theta, when complex) among the scalars. linalg/kernels/reflections.hpp tells its meaning.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel {

template <class T>
struct StoredReflections {
    std::ptrdiff_t order, count;  // order >= count
    MatrixView<const T> vectors;
    Strided<const T> scalars;
};

// Finds P(k) for column k of the m by n array and multiplies the columns to its right.
template <class T>
void reflect_column(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t k, double tolerance, const MatrixView<T>& a,
                    T& scalar);

// A = Q (R; 0) for m >= n: leaves R on and above the diagonal and the reflections beneath it.
template <class T>
void factorise_by_reflections(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& a, Strided<T> scalars);

// A = Q (R; 0) with the reflections of guarded_reflections.hpp. The last zeta is 0 when m = n.
void factorise_by_guarded_reflections(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<double>& a, double zeta[]);

// B := Q B, or Q' B unless trans is NoTranspose. False: no memory, and nothing was done.
template <class T>
[[nodiscard]] bool multiply_by_reflections(TransposeOption trans, const StoredReflections<T>& q, std::ptrdiff_t columns,
                                           const MatrixView<T>& b);

// B := Q B or Q' B with the reflections of guarded_reflections.hpp.
[[nodiscard]] bool multiply_by_guarded_reflections(TransposeOption trans, const StoredReflections<double>& q,
                                                   std::ptrdiff_t columns, const MatrixView<double>& b);

// Puts the first columns of Q, at least as many as there are reflections, in the place of the reflections. False: no
// memory, and nothing was done.
template <class T>
[[nodiscard]] bool form_reflected_columns(const StoredReflections<T>& q, std::ptrdiff_t columns,
                                          const MatrixView<T>& a);

}  // namespace xel
