/*
 * Tests computed eigenvectors by their residual A v - w v, measured against the Frobenius norm of
 * A. The columns of V are first scaled in place, then A V is formed as one product, and last each
 * vector is compared with its own column of that product. A conjugate pair is one complex vector
 * in two real columns, so both loops must step in the same way. V stays scaled and product
 * overwritten whatever the result.
 */
#include "linalg/dense/eigenvector_check.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Element i of the vector that begins in column k.
Complex element(const MatrixView<double>& v, std::ptrdiff_t i, std::ptrdiff_t k, bool is_pair)
{
    return {v(i, k), is_pair ? v(i, k + 1) : 0.0};
}
Complex element(const MatrixView<Complex>& v, std::ptrdiff_t i, std::ptrdiff_t k, bool) { return v(i, k); }

// The product A V, formed along the memory.
template <class T>
void multiply(Integer n, Integer m, const MatrixView<const T>& a, const MatrixView<T>& v, const MatrixView<T>& product)
{
    // If the elements of a row aren't adjacent, (A V)' = V' A' is formed in the transposed views
    // instead, with m and n in exchanged roles. Transpose doesn't conjugate, so this holds for
    // complex elements too.
    if (v.across == 1) general_matrix_product<T>(NoTranspose, NoTranspose, n, m, n, one<T>, a, v, T{}, product);
    else
        general_matrix_product<T>(NoTranspose, Transpose, m, n, n, one<T>, v.transposed(), a, T{},
                                  product.transposed());
}

}  // namespace

template <class T>
bool are_eigenvectors(std::ptrdiff_t n, std::ptrdiff_t m, const MatrixView<const T>& a, const MatrixView<T>& v,
                      const Eigenvalues& w, const MatrixView<T>& product)
{
    // A complex V has one column for each eigenvalue, even where the imaginary part isn't 0.
    const auto is_pair = [&](std::ptrdiff_t k) { return std::is_same_v<T, double> && w[k].im != 0.0; };
    for (std::ptrdiff_t k = 0; k < m; k += is_pair(k) ? 2 : 1) {
        double largest = 0.0;
        // Both columns of a pair share one divisor; with one each, the real and imaginary parts
        // would no longer form an eigenvector.
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const Complex x = element(v, i, k, is_pair(k));
            largest = std::max({largest, std::fabs(x.re), std::fabs(x.im)});
        }
        if (largest == 0.0) continue;
        for (std::ptrdiff_t j = k; j <= k + is_pair(k); ++j) {
            divide(n, largest, column(v, 0, j));
            scale(n, one<T> * 0x1p-40, column(v, 0, j));  // so that A V stays in range
        }
    }
    multiply<T>(static_cast<Integer>(n), static_cast<Integer>(m), a, v, product);

    const double norm = norm_of<T>(FrobeniusNorm, {a, n, n});
    for (std::ptrdiff_t k = 0; k < m; k += is_pair(k) ? 2 : 1) {
        // Dividing w and A v by the norm first makes the limit below relative to the size of A.
        const Complex lambda{w[k].re / norm, w[k].im / norm};
        double error = 0.0, length = 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const Complex x = element(v, i, k, is_pair(k)), y = element(product, i, k, is_pair(k));
            const Complex r = Complex{y.re / norm, y.im / norm} - lambda * x;
            error += r.re * r.re + r.im * r.im;
            length += x.re * x.re + x.im * x.im;
        }
        // Written as a negation, so that a NaN fails the test. For n = 100 the residual may reach
        // 1000 times precision times the length of v.
        if (!(std::sqrt(error) <= 10.0 * n * precision * std::sqrt(length))) return false;
    }
    return true;
}

template bool are_eigenvectors(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<const double>&,
                               const MatrixView<double>&, const Eigenvalues&, const MatrixView<double>&);
template bool are_eigenvectors(std::ptrdiff_t, std::ptrdiff_t, const MatrixView<const Complex>&,
                               const MatrixView<Complex>&, const Eigenvalues&, const MatrixView<Complex>&);

}  // namespace xel
