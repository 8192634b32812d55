// Matrices with given eigenvalues, Jordan chains and eigenvectors of a given condition, A = X J inverse(X).
#pragma once

#include "linalg/factor/orthogonal_factor.hpp"
#include "testsupport/random_matrices.hpp"

namespace xel::testsupport {

// The matrices of one call, all n by n. y' is the inverse of x; w and z are working space, but w may return the
// orthogonal factor of x.
template <class T>
struct JordanMatrices {
    MatrixView<T> a, x, y, w, z;
};

// x := U diag(d) V', y := U inverse(diag(d)) V' with random U and V.
template <class T>
void draw_eigenvectors(Integer n, const T d[], const JordanMatrices<T>& m, Integer seed[])
{
    multiply_by_random_unitary('L', 'I', n, n, m.z, m.x.first, m.y.first, seed);
    multiply_by_random_unitary('R', 'I', n, n, m.a, m.x.first, m.y.first, seed);
    copy_matrix<T>(n, n, m.z, m.w);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        walk(n, column(m.w, 0, i), [=](T& element) { element *= d[i]; });
        walk(n, column(m.z, 0, i), [inverse = one<T> / d[i]](T& element) { element *= inverse; });
    }
    general_matrix_product<T>(NoTranspose, ConjugateTranspose, n, n, n, one<T>, m.w, m.a, T{}, m.x);
    general_matrix_product<T>(NoTranspose, ConjugateTranspose, n, n, n, one<T>, m.z, m.a, T{}, m.y);
}

// x = Q R: takes Q' to x and y, which become triangles, and leaves Q in w if it is wanted. scalars: n elements.
template <class T>
void take_off_orthogonal_factor(Integer n, bool wants_factor, T scalars[], const JordanMatrices<T>& m)
{
    factorise_qr<T>(n, n, m.x, scalars);
    multiply_by_orthogonal_factor<T>(LeftSide, ConjugateTranspose, n, n, n, m.x, scalars, m.y);
    if (wants_factor) {
        copy_matrix<T>(n, n, m.x, m.w);
        form_orthogonal_factor<T>(n, n, n, m.w, scalars);
    }
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j) m.x(i, j) = m.y(j, i) = T{};
}

// ---- Complex ----

// Repeats the eigenvalue of each block as often as it is long.
void expand_blocks(Integer blocks, const Integer sizes[], Integer n, Complex values[]);

// a := x J y' with the expanded eigenvalues; z receives x J.
void form_from_jordan_blocks(Integer n, Integer blocks, const Integer sizes[], const Complex values[],
                             const JordanMatrices<Complex>& m);

// ---- Real ----

// Blocks of a real matrix. A positive size is that of one real eigenvalue's chain; -b stands for b conjugate pairs.
struct RealBlocks {
    Integer count;
    const Integer* sizes;

    static std::ptrdiff_t rows(Integer size) { return size > 0 ? size : -2 * std::ptrdiff_t{size}; }
};

// Repeats the eigenvalues of the blocks, pairs with alternating signs of their imaginary parts.
void expand_blocks(const RealBlocks& blocks, Integer n, double re[], double im[]);

// a := x J y'; w receives x J.
void form_from_jordan_blocks(Integer n, const RealBlocks& blocks, const double re[], const double im[],
                             const MatrixView<double>& a, const MatrixView<const double>& x,
                             const MatrixView<const double>& y, const MatrixView<double>& w);

// Gives the pair in rows i and i + 1 of a quasi-triangular a equal diagonal elements, and a positive one beneath them.
// The columns of w, if any, are turned with those of a.
void standardise_pair(Integer n, std::ptrdiff_t i, const JordanMatrices<double>& m, bool has_factor);

}  // namespace xel::testsupport
