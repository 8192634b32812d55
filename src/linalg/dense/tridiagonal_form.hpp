// Householder's reduction of a symmetric or Hermitian matrix to tridiagonal form, from the last row upwards. Matrices
// are row-major and given by their lower triangle.
#pragma once

#include <algorithm>
#include <cstddef>

#include "xel/types.h"

namespace xel {

// Replaces A by the matrix Q with a tridiagonal Q' A Q, whose diagonal goes to d and whose subdiagonal, which is real,
// to e[1], ..., e[n-1]; e[0] = 0. x and p are scratch for n elements; for a real matrix they may be d and e.
template <class T>
void reduce_to_tridiagonal_form(Integer n, T* a, Integer tda, double d[], double e[], T* x, T* p);

// Reduces A to tridiagonal form without forming Q. A keeps its diagonal; the vectors of the reflections, in the scale
// of A, stand beneath it.
void reduce_to_tridiagonal_form(Integer n, double* a, Integer tda, double d[], double e[]);

template <class T>
void copy_lower_triangle(Integer n, const T* a, std::ptrdiff_t tda, T* b, std::ptrdiff_t tdb)
{
    for (Integer i = 0; i < n; ++i) std::copy_n(a + i * tda, i + 1, b + i * tdb);
}

}  // namespace xel
