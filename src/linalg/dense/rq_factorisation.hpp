// A = (R 0) P' for m <= n: the factorisation by reflections of A', once the last row and column of its triangle come
// first.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/lines_abreast.hpp"

namespace xel {

// Reverses the order of the first m rows, and in every row that of the first m elements.
template <class T>
void turn_triangle(std::ptrdiff_t m, std::ptrdiff_t rows, std::ptrdiff_t n, T* a, std::ptrdiff_t tda)
{
    for (std::ptrdiff_t i = 0; i < m / 2; ++i) std::swap_ranges(a + i * tda, a + i * tda + n, a + (m - 1 - i) * tda);
    for (std::ptrdiff_t i = 0; i < rows; ++i) std::reverse(a + i * tda, a + i * tda + m);
}

inline void conjugate_each(std::ptrdiff_t, double*) {}
inline void conjugate_each(std::ptrdiff_t n, Complex* x)
{
    for (std::ptrdiff_t k = 0; k < n; ++k) x[k].im = -x[k].im;
}

template <class T>
void factorise_rq(std::ptrdiff_t m, std::ptrdiff_t n, T* a, std::ptrdiff_t tda, T* scalars)
{
    turn_triangle(m, m, n, a, tda);
    for (std::ptrdiff_t i = 0; i < m; ++i) conjugate_each(n, a + i * tda);
    factorise_by_reflections<T>(n, m, {a, 1, tda}, scalars);
    turn_triangle(m, m, n, a, tda);
    std::reverse(scalars, scalars + m);
    // The vectors remain, R is taken back.
    for (std::ptrdiff_t i = 0; i < m; ++i) conjugate_each(m - i, a + i * tda + i);
    conjugate_each(m, scalars);
}

// Puts the first rows of P', m at least, in the place of the factorisation. False: no memory, and nothing was done.
template <class T>
[[nodiscard]] bool form_rq_rows(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t rows, T* a, std::ptrdiff_t tda,
                                Strided<const T> scalars)
{
    const Workspace<T> turned(m);
    if (!turned) return false;
    for (std::ptrdiff_t k = 0; k < m; ++k) turned[m - 1 - k] = conjugate(scalars[k]);

    turn_triangle(m, m, n, a, tda);
    const MatrixView<T> columns{a, 1, tda};
    const bool formed = form_reflected_columns<T>({n, m, columns, turned}, rows, columns);
    turn_triangle(m, formed ? rows : m, n, a, tda);
    if (formed)
        for (std::ptrdiff_t i = 0; i < rows; ++i) conjugate_each(n, a + i * tda);
    return formed;
}

}  // namespace xel
