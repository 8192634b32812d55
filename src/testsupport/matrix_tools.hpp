// Small tools of the test programs for dense matrices, real and complex: copies, symmetry, products, rounding.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/finite.hpp"
#include "frame/letters.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/matrix_view.hpp"

namespace xel::testsupport {

// b := a (m by n), its transpose for 'T' or its conjugate transpose for 'C'.
template <class T>
void copy_by_letter(char op, Integer m, Integer n, const MatrixView<const T>& a, const MatrixView<T>& b)
{
    const bool conjugated = same_letter(op, 'C');
    copy_matrix<T>(m, n, a, conjugated || same_letter(op, 'T') ? b.transposed() : b);
    if (conjugated) for_each_element(n, m, b, [](T& x) { x = conjugate(x); });
}

// Completes a symmetric or Hermitian matrix from its triangle 'U' or 'L'; other letters take the mean of both.
template <class T>
void symmetrise(char triangle, Integer n, const MatrixView<T>& a)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        for (std::ptrdiff_t j = i + 1; j < n; ++j) {
            if (same_letter(triangle, 'L')) a(i, j) = conjugate(a(j, i));
            else if (same_letter(triangle, 'U')) a(j, i) = conjugate(a(i, j));
            else {
                a(j, i) = 0.5 * (conjugate(a(i, j)) + a(j, i));
                a(i, j) = conjugate(a(j, i));
            }
        }
        a(i, i) = from_real<T>(real_part(a(i, i)));
    }
}

// C := alpha op(A) op(B) + beta C. The columns of C are summed up, with the roundings of the standard column-major
// definition: its operands are the transposes of ours.
template <class T>
void multiply(TransposeOption op_a, TransposeOption op_b, Integer m, Integer n, Integer k, T alpha,
              const MatrixView<const T>& a, const MatrixView<const T>& b, T beta, const MatrixView<T>& c)
{
    general_matrix_product<T>(op_b, op_a, n, m, k, alpha, b.transposed(), a.transposed(), beta, c.transposed());
}

// C := beta C + alpha A B for triangles A and B. The order of the inner factors' block is k for an upper A and a lower
// B, n for two upper ones, m for two lower ones; a lower A and an upper B are m by m and m by n.
template <class T>
void multiply_triangles(bool lower_a, bool upper_b, Integer m, Integer n, Integer k, T alpha,
                        const MatrixView<const T>& a, const MatrixView<const T>& b, T beta, const MatrixView<T>& c)
{
    for_each_element(m, n, c, [&](T& x) { x = is_zero(beta) ? T{} : beta * x; });
    const std::ptrdiff_t columns = upper_b ? n : lower_a ? m : k;
    for (std::ptrdiff_t j = 0; j < columns; ++j) {
        const std::ptrdiff_t first = upper_b ? 0 : j;
        const std::ptrdiff_t end = !upper_b ? columns : lower_a ? std::min<std::ptrdiff_t>(m, j + 1) : j + 1;
        for (std::ptrdiff_t l = first; l < end; ++l) {
            const T factor = alpha * b(l, j);
            const std::ptrdiff_t last_row = lower_a ? m - 1 : l;
            for (std::ptrdiff_t i = lower_a ? l : 0; i <= last_row; ++i) c(i, j) += factor * a(i, l);
        }
    }
}

// A product in the form x 2^exponent, which neither overflows nor underflows.
template <class T>
struct ScaledProduct {
    T x = one<T>;
    Integer exponent = 0;

    // Brings |x| between 2^-step and 1. An infinity or a NaN stays as it is.
    void normalise(Integer step)
    {
        if (is_zero(x)) {
            *this = {T{}, 0};
            return;
        }
        if (step < 1 || !is_finite(x)) return;
        const double lowest = std::ldexp(1.0, -step);
        for (; modulus(x) >= 1.0; exponent += step) x = times_power_of_two(x, -step);
        for (; modulus(x) < lowest; exponent -= step) x = times_power_of_two(x, step);
    }
    void multiply(T factor)
    {
        x *= factor;
        normalise(4);
    }
    void store(T* mantissa, Integer* power) const
    {
        *mantissa = x;
        *power = exponent;
    }
};

// The product of n factors, or zero if it isn't wanted.
template <class T>
ScaledProduct<T> scaled_product(bool wanted, std::ptrdiff_t n, Strided<const T> factors)
{
    if (!wanted) return {T{}, 0};
    ScaledProduct<T> product;
    for (std::ptrdiff_t i = 0; i < n; ++i) product.multiply(factors[i]);
    return product;
}

inline double round_to_multiple(double x, int power)
{
    return std::ldexp(std::floor(std::ldexp(x, power) + 0.5), -power);
}
inline Complex round_to_multiple(Complex z, int power)
{
    return {round_to_multiple(z.re, power), round_to_multiple(z.im, power)};
}

// Rounds the elements so that the largest keeps some binary digits and the others none below its last one.
template <class T>
void round_together(Integer digits, std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<T>& a)
{
    double biggest = 0.0;
    for_each_element(rows, columns, a, [&](T& x) { biggest = larger(biggest, largest_part(x)); });
    if (biggest == 0.0 || !std::isfinite(biggest)) return;
    const double logarithm = std::log(biggest) / std::log(2.0);
    const int exponent = static_cast<int>(logarithm) + (logarithm >= 0.0);
    for_each_element(rows, columns, a, [&](T& x) { x = round_to_multiple(x, digits - exponent); });
}

// Drops some of the 53 binary digits: by the largest element of each row ('R'), each column ('C') or the whole matrix.
template <class T>
void drop_digits(char scope, Integer dropped, Integer m, Integer n, const MatrixView<T>& a)
{
    const Integer digits = 53 - std::clamp<Integer>(dropped, -900, 900);  // beyond, nothing changes any more
    if (same_letter(scope, 'R'))
        for (std::ptrdiff_t i = 0; i < m; ++i) round_together(digits, 1, n, a.from(i, 0));
    else if (same_letter(scope, 'C'))
        for (std::ptrdiff_t j = 0; j < n; ++j) round_together(digits, m, 1, a.from(0, j));
    else round_together(digits, m, n, a);
}

}  // namespace xel::testsupport
