// Test matrices, plain matrix algebra to check results with, and measures of error in units of n times the machine
// precision.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <random>
#include <type_traits>
#include <vector>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "support/stored_matrix.hpp"
#include "xel/types.h"

namespace xel::test {

// Row-major, without gaps, counted from 0.
template <class T>
struct Matrix {
    Integer rows = 0, columns = 0;
    std::vector<T> elements = {};

    Matrix(Integer rows, Integer columns)
        : rows(rows), columns(columns), elements(std::size_t(rows) * std::size_t(columns))
    {
    }
    T& operator()(Integer i, Integer j) { return elements[std::size_t(i) * columns + j]; }
    const T& operator()(Integer i, Integer j) const { return elements[std::size_t(i) * columns + j]; }
    T* data() { return elements.data(); }
};

template <class T>
T number(double re, double im = 0.0)
{
    if constexpr (std::is_same_v<T, Complex>) return {re, im};
    else return re;
}
inline double adjoint(double x) { return x; }
inline Complex adjoint(Complex z) { return conjugate(z); }
inline double real(double x) { return x; }
inline double real(Complex z) { return z.re; }
inline double size(double x) { return std::fabs(x); }
inline double size(Complex z) { return modulus(z); }

// ---- Test matrices ----

enum class Kind { random, graded, clustered, defective, badly_scaled };
inline constexpr Kind all_kinds[] = {Kind::random, Kind::graded, Kind::clustered, Kind::defective, Kind::badly_scaled};

template <class T>
Matrix<T> random_matrix(Integer rows, Integer columns, unsigned seed = 1)
{
    std::mt19937_64 bits(seed);
    std::normal_distribution<double> normal;
    Matrix<T> a(rows, columns);
    for (T& x : a.elements) {
        const double re = normal(bits);
        x = number<T>(re, normal(bits));
    }
    return a;
}

// graded: sizes fall from 1 to 1e-16 along rows and columns. clustered: the unit matrix but for 1e-10. defective: one
// Jordan block, turned by a shear. badly_scaled: rows and columns with factors between 1e-120 and 1e120.
template <class T>
Matrix<T> test_matrix(Kind kind, Integer rows, Integer columns)
{
    Matrix<T> a = random_matrix<T>(rows, columns, 17 * rows + columns);
    const auto place = [](Integer i, Integer n) { return n == 1 ? 0.0 : double(i) / (n - 1); };
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = 0; j < columns; ++j) {
            T& x = a(i, j);
            switch (kind) {
                case Kind::random:
                    break;
                case Kind::graded:
                    x = x * std::pow(10.0, -8.0 * (place(i, rows) + place(j, columns)));
                    break;
                case Kind::clustered:
                    x = x * 1e-10 + number<T>(i == j);
                    break;
                case Kind::defective:
                    x = number<T>((i == j) + (i + 1 == j) - (i == j + 1), (i + 1 == j));
                    break;
                case Kind::badly_scaled:
                    x = x * std::pow(10.0, (i * 7 % 5 - 2) * 30.0 + (j * 3 % 5 - 2) * 30.0);
                    break;
            }
        }
    return a;
}

// Its condition grows faster than any power of its order.
template <class T>
Matrix<T> hilbert_matrix(Integer rows, Integer columns)
{
    Matrix<T> a(rows, columns);
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = 0; j < columns; ++j) a(i, j) = number<T>(1.0 / (i + j + 1));
    return a;
}

// The Hermitian matrix with the upper triangle of a.
template <class T>
Matrix<T> symmetrised(Matrix<T> a)
{
    for (Integer i = 0; i < a.rows; ++i) {
        a(i, i) = (a(i, i) + adjoint(a(i, i))) * 0.5;
        for (Integer j = 0; j < i; ++j) a(i, j) = adjoint(a(j, i));
    }
    return a;
}

// A positive-definite matrix whose rows and columns have such sizes; defective: min(i, j), which is ill-conditioned.
template <class T>
Matrix<T> definite_matrix(Kind kind, Integer n)
{
    Matrix<T> a = symmetrised(random_matrix<T>(n, n, n));
    const double width = kind == Kind::clustered ? 1e-10 : 0.25 / std::sqrt(n);
    const auto size = [&](Integer i) {
        return kind == Kind::graded       ? std::pow(10.0, -8.0 * i / n)
             : kind == Kind::badly_scaled ? std::pow(10.0, (i * 7 % 5 - 2) * 60.0)
                                          : 1.0;
    };
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j)
            a(i, j) = kind == Kind::defective ? number<T>(std::min(i, j) + 1.0)
                                              : (a(i, j) * width + number<T>(i == j)) * size(i) * size(j);
    return a;
}

template <class T>
Matrix<T> unit_matrix(Integer n)
{
    Matrix<T> a(n, n);
    for (Integer i = 0; i < n; ++i) a(i, i) = number<T>(1.0);
    return a;
}

// ---- Storage forms ----

// In an array with room for a square matrix, since many kernels refuse a smaller stride.
template <class T>
StoredMatrix<T> stored(Order order, const Matrix<T>& a)
{
    const Integer side = std::max(a.rows, a.columns);
    StoredMatrix<T> b(order, side, side, T{});
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < a.columns; ++j) b(i, j) = a(i, j);
    return b;
}
template <class T>
Matrix<T> plain(StoredMatrix<T>& a, Integer rows, Integer columns)
{
    Matrix<T> b(rows, columns);
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = 0; j < columns; ++j) b(i, j) = a(i, j);
    return b;
}

// ---- Algebra ----

template <class T>
Matrix<T> operator*(const Matrix<T>& a, const Matrix<T>& b)
{
    Matrix<T> c(a.rows, b.columns);
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer l = 0; l < a.columns; ++l)
            for (Integer j = 0; j < b.columns; ++j) c(i, j) += a(i, l) * b(l, j);
    return c;
}
template <class T>
Matrix<T> adjoint(const Matrix<T>& a)
{
    Matrix<T> b(a.columns, a.rows);
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < a.columns; ++j) b(j, i) = adjoint(a(i, j));
    return b;
}
// The first rows and columns, with zeros where a has none.
template <class T>
Matrix<T> block(const Matrix<T>& a, Integer rows, Integer columns)
{
    Matrix<T> b(rows, columns);
    for (Integer i = 0; i < std::min(rows, a.rows); ++i)
        for (Integer j = 0; j < std::min(columns, a.columns); ++j) b(i, j) = a(i, j);
    return b;
}
// Only the elements (i, j) with j - i >= lowest.
template <class T>
Matrix<T> upper_part(Matrix<T> a, Integer lowest = 0)
{
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < std::min(i + lowest, a.columns); ++j) a(i, j) = T{};
    return a;
}

// ---- Measures; a NaN comes through ----

template <class T>
double frobenius_norm(const Matrix<T>& a)
{
    double largest = 0.0, sum = 0.0;
    for (const T& x : a.elements) largest = std::max(largest, size(x));
    if (largest == 0.0) largest = 1.0;
    for (const T& x : a.elements) sum += std::pow(size(x) / largest, 2);
    return largest * std::sqrt(sum);
}

// How far a is from b, relative to the norm of b.
template <class T>
double difference(Matrix<T> a, const Matrix<T>& b)
{
    for (std::size_t k = 0; k < a.elements.size(); ++k) a.elements[k] -= b.elements[k];
    const double error = frobenius_norm(a), unit = std::max({a.rows, a.columns, 1}) * precision;
    return error == 0.0 ? 0.0 : error / frobenius_norm(b) / unit;
}

// How far a x is from b, relative to what rounding x alone would do.
template <class T>
double residual(const Matrix<T>& a, const Matrix<T>& x, const Matrix<T>& b)
{
    Matrix<T> r = a * x;
    for (std::size_t k = 0; k < r.elements.size(); ++k) r.elements[k] -= b.elements[k];
    return frobenius_norm(r) / (frobenius_norm(a) * frobenius_norm(x) * a.rows * precision);
}

// How far the columns of q are from orthonormal ones.
template <class T>
double lack_of_orthogonality(const Matrix<T>& q)
{
    return difference(adjoint(q) * q, unit_matrix<T>(q.columns));
}

// How far the columns of v are from eigenvectors of a with these real eigenvalues; bv is B v in the problem
// A x = lambda B x.
template <class T>
double eigenvector_error(const Matrix<T>& a, const Matrix<T>& v, const std::vector<double>& eigenvalues, Matrix<T> bv)
{
    for (Integer i = 0; i < bv.rows; ++i)
        for (Integer j = 0; j < bv.columns; ++j) bv(i, j) = bv(i, j) * eigenvalues[j];
    return difference(a * v, bv);
}
template <class T>
double eigenvector_error(const Matrix<T>& a, const Matrix<T>& v, const std::vector<double>& eigenvalues)
{
    return eigenvector_error(a, v, eigenvalues, v);
}

}  // namespace xel::test
