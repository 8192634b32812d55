// Householder's reduction of a symmetric or Hermitian matrix to tridiagonal form, from the last row upwards. Matrices
// are row-major and given by their lower triangle.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

inline double largest_part(Integer n, const double* x) { return extremes(n, x).largest; }
inline double largest_part(Integer n, const Complex* x)
{
    return extremes(2 * std::ptrdiff_t{n}, reinterpret_cast<const double*>(x)).largest;
}

inline double size_of(double x) { return std::fabs(x); }
inline double size_of(Complex x) { return modulus(x); }

// x / |x|, or 1 for zero.
inline double phase_of(double x) { return x < 0.0 ? -1.0 : 1.0; }
inline Complex phase_of(Complex x)
{
    const double size = modulus(x);
    return size == 0.0 ? one<Complex> : Complex{x.re / size, x.im / size};
}

inline double real_dot(Integer n, const double* x, const double* y) { return dot(n, x, y); }
inline double real_dot(Integer n, const Complex* x, const Complex* y) { return conjugate_dot(n, x, y).re; }

// The reflection P = I - u u' / h that takes a vector x to (0, ..., 0, last * phase), where phase is that of the last
// element of x.
struct Reflection {
    double scale;  // by which u is divided
    double h, last;
    double tau;  // the factor in the place of 1/h when u is divided by its last element
};

// Turns x, whose elements are not all zero, into u.
template <class T>
Reflection make_reflection(Integer n, T* x)
{
    const double scale = largest_part(n, x);
    const T phase = phase_of(x[n - 1]);
    divide(n, scale, x);
    const double squares = real_dot(n, x, x), root = std::sqrt(squares), size = size_of(x[n - 1]);
    x[n - 1] = (size + root) * phase;
    return {scale, squares + size * root, -root * scale, (size + root) / root};
}

// A := P A P for the leading n rows and columns. p is scratch for n elements.
template <class T>
void reflect_both_sides(Integer n, T* a, Integer tda, const T* u, double h, T* p)
{
    symmetric_product<T>(full_triangle<const T>(LowerTriangle, n, a, tda), one<T> * (1.0 / h), u, T{}, p);
    axpy(n, one<T> * (-0.5 * real_dot(n, p, u) / h), u, p);
    symmetric_rank_two_update<T>(full_triangle(LowerTriangle, n, a, tda), -one<T>, u, p);
}

// Replaces A by the matrix Q with a tridiagonal Q' A Q, whose diagonal goes to d and whose subdiagonal, which is real,
// to e[1], ..., e[n-1]; e[0] = 0. x and p are scratch for n elements; for a real matrix they may be d and e.
template <class T>
void reduce_to_tridiagonal_form(Integer n, T* a, Integer tda, double d[], double e[], T* x, T* p);

// The same reduction without Q. A keeps its diagonal; the vectors of the reflections, in the scale of A, stand beneath
// it.
void reduce_to_tridiagonal_form(Integer n, double* a, Integer tda, double d[], double e[]);

template <class T>
void copy_lower_triangle(Integer n, const T* a, std::ptrdiff_t tda, T* b, std::ptrdiff_t tdb)
{
    for (Integer i = 0; i < n; ++i) std::copy_n(a + i * tda, i + 1, b + i * tdb);
}

}  // namespace xel
