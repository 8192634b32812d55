/*
 * Computes products of two general matrices, or of a symmetric or Hermitian one with a general
 * one, and adds them to a scaled C. The two entry functions at the end first settle the cases
 * without a product. The rest goes one of two ways: C is scaled and add_products() adds to it, or
 * sums are completed first and then combined with alpha and beta. Beta must take effect exactly
 * once, and where it is 0 the old C isn't read. The order of the additions differs between the
 * cases and affects the rounding.
 */
#include "linalg/kernels/matrix_product.hpp"

#include "linalg/kernels/inner_products.hpp"

namespace xel {
namespace {

// A beta of 0 clears what no factor would, such as a NaN.
template <class T>
void scale(Integer m, Integer n, T beta, const MatrixView<T>& c)
{
    if (beta == one<T>) return;
    if (beta == T{}) for_each_element(m, n, c, [](T& x) { x = T{}; });
    else for_each_element(m, n, c, [beta](T& x) { x = beta * x; });
}

// s a_ii, where a Hermitian matrix has a real diagonal.
template <class T>
T times_diagonal(T s, const SymmetricMatrix<T>& a, Integer i)
{
    // The imaginary part of a Hermitian diagonal element is ignored, whatever is stored there.
    if constexpr (std::is_same_v<T, Complex>)
        if (a.hermitian) return s * a.at(i, i).re;
    return s * a.at(i, i);
}

// Row i of C gets its own row of B first, then the others in ascending order. Complex matrices begin with the part of A
// that isn't stored, which is the other way round for a lower triangle.
template <class T>
void multiply_from_left(Integer m, Integer n, T alpha, const SymmetricMatrix<T>& a, const MatrixView<const T>& b,
                        T beta, const MatrixView<T>& c)
{
    // Applies beta and the diagonal of A in one pass, so the two regions added afterwards must
    // leave the diagonal out.
    for (Integer i = 0; i < m; ++i) {
        const T factor = times_diagonal(alpha, a, i);
        for (Integer j = 0; j < n; ++j) c(i, j) = beta == T{} ? factor * b(i, j) : factor * b(i, j) + beta * c(i, j);
    }

    const bool upper = a.uplo == UpperTriangle;
    const Factor<T> stored{a.at, false, false, Factor<T>::by_scale, alpha};
    // The triangle that isn't stored is read through the transpose, conjugated if Hermitian: with
    // an upper triangle, a_20 comes from a_02.
    const Factor<T> mirrored{a.at.transposed(), a.hermitian, false, Factor<T>::by_scale, alpha};
    const auto add_below = [&] {
        add_products<T>({c, m, n, m, upper ? mirrored : stored, {b}, whole_matrix, below_diagonal});
    };
    const auto add_above = [&] {
        add_products<T>({c, m, n, m, upper ? stored : mirrored, {b}, whole_matrix, above_diagonal});
    };
    // Of three rows of B, row 1 of C gets b_1, b_0, b_2 in this order, but b_1, b_2, b_0 for a
    // complex lower triangle.
    if (std::is_same_v<T, Complex> && !upper) {
        add_above();
        add_below();
    } else {
        add_below();
        add_above();
    }
}

// Column j of C gets the inner products with the stored part of row j of A, then, beginning next to the diagonal, the
// columns of B times the stored part of column j.
template <class T>
void multiply_from_right(Integer m, Integer n, T alpha, const SymmetricMatrix<T>& a, const MatrixView<const T>& b,
                         T beta, const MatrixView<T>& c)
{
    const bool upper = a.uplo == UpperTriangle;
    const MatrixView<const T> columns = b.transposed();
    // Works on the transpose of C, so the callback receives (j, i). Element l of row j stands in
    // for a_lj by symmetry, hence the conjugation for a Hermitian matrix.
    for_each_inner_product<T, 1>(n, m, n, {Factor<T>{a.at, a.hermitian}}, {Factor<T>{columns}}, whole_matrix,
                                 upper ? above_diagonal : below_diagonal,
                                 [&](std::ptrdiff_t j, std::ptrdiff_t i, const std::array<T, 1>& sum) {
                                     // Real sums begin with beta c_ij and complex ones end with
                                     // it, which can round differently.
                                     const T own = times_diagonal(alpha * b(i, j), a, j), others = alpha * sum[0];
                                     if (beta == T{}) c(i, j) = own + others;
                                     else if constexpr (std::is_same_v<T, Complex>)
                                         c(i, j) = own + others + beta * c(i, j);
                                     else c(i, j) = beta * c(i, j) + own + others;
                                 });

    const Factor<T> stored{a.at.transposed()};
    const Factor<T> scaled{columns, false, false, Factor<T>::by_scale, alpha};
    ProductSums<T> rest{c.transposed(), n, m, n, stored, scaled, whole_matrix, above_diagonal};
    // In an upper triangle the stored part of column j has l < j. Counting rows and terms
    // backwards turns this into the region above the diagonal and starts next to it: for n = 4,
    // column 2 becomes row 1, whose terms 2 and 3 are columns 1 and 0 of B.
    if (upper) {
        rest.c = rest.c.upside_down(n);
        rest.p.at = rest.p.at.reversed(n);
        rest.q.at = rest.q.at.upside_down(n);
    }
    add_products(rest);
}

// Small matrices spend their time in calls and preparations, so they have their own loops: some elements of a row at a
// time, whose sums stay in registers.
template <class T, int width>
void multiply_columns(Integer m, Integer k, T alpha, const Factor<T>& a, const MatrixView<const T>& b, T beta,
                      const MatrixView<T>& c)
{
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        // result[v] and row[v] step by one element, so the caller must have checked that across is
        // 1 in both views.
        T* const result = &c(i, 0);
        T sum[width] = {};
        if (beta != T{})
            for (int v = 0; v < width; ++v) sum[v] = beta == one<T> ? result[v] : beta * result[v];
        const T *a_at = &a.at(i, 0), *row = b.first;
        for (Integer l = 0; l < k; ++l, a_at += a.at.across, row += b.down) {
            // A zero in A skips its row of B altogether, so a NaN or infinity there doesn't reach
            // C.
            if (*a_at == T{}) continue;
            const T factor = alpha * a.turned(*a_at);
            for (int v = 0; v < width; ++v) sum[v] += factor * row[v];
        }
        for (int v = 0; v < width; ++v) result[v] = sum[v];
    }
}

// Splits the columns into strips of 8, then of 4, then single ones: 15 columns become 8 + 4 + 1 +
// 1 + 1.
template <class T>
void multiply_small(Integer m, Integer n, Integer k, T alpha, const Factor<T>& a, const MatrixView<const T>& b, T beta,
                    const MatrixView<T>& c)
{
    Integer j = 0;
    for (; j + 8 <= n; j += 8) multiply_columns<T, 8>(m, k, alpha, a, b.from(0, j), beta, c.from(0, j));
    for (; j + 4 <= n; j += 4) multiply_columns<T, 4>(m, k, alpha, a, b.from(0, j), beta, c.from(0, j));
    for (; j < n; ++j) multiply_columns<T, 1>(m, k, alpha, a, b.from(0, j), beta, c.from(0, j));
}

}  // namespace

template <class T>
void general_matrix_product(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, T alpha,
                            const MatrixView<const T>& a, const MatrixView<const T>& b, T beta, const MatrixView<T>& c)
{
    // A k of 0 with another beta goes on, since the ways below still scale C and add sums that are
    // zero.
    if (m == 0 || n == 0 || ((alpha == T{} || k == 0) && beta == one<T>)) return;
    if (alpha == T{}) return scale(m, n, beta, c);

    Factor<T> p{transa == NoTranspose ? a : a.transposed(), transa == ConjugateTranspose};
    const Factor<T> q{transb == NoTranspose ? b : b.transposed(), transb == ConjugateTranspose};
    if (transb == NoTranspose) {
        // The cast comes first so that the product isn't formed in Integer, where it could
        // overflow.
        if (std::ptrdiff_t{m} * n * k <= small_product && b.across == 1 && c.across == 1)
            return multiply_small(m, n, k, alpha, p, b, beta, c);
        // add_products() only adds, so C is scaled beforehand. Alpha goes into p, which gives
        // (alpha a_il) b_l as in multiply_small().
        scale(m, n, beta, c);
        p.skips_zeros = true;
        p.scaling = Factor<T>::by_scale;
        p.scale = alpha;
        return add_products<T>({c, m, n, k, p, q});
    }
    for_each_inner_product<T, 1>(m, n, k, {p}, {q}, whole_matrix, whole_matrix,
                                 [&](std::ptrdiff_t i, std::ptrdiff_t j, const std::array<T, 1>& sum) {
                                     c(i, j) = beta == T{} ? alpha * sum[0] : alpha * sum[0] + beta * c(i, j);
                                 });
}

template <class T>
void symmetric_matrix_product(SideOption side, Integer m, Integer n, T alpha, const SymmetricMatrix<T>& a,
                              const MatrixView<const T>& b, T beta, const MatrixView<T>& c)
{
    if (m == 0 || n == 0 || (alpha == T{} && beta == one<T>)) return;
    if (alpha == T{}) scale(m, n, beta, c);
    else if (side == LeftSide) multiply_from_left(m, n, alpha, a, b, beta, c);
    else multiply_from_right(m, n, alpha, a, b, beta, c);
}

// The definitions are in this file, so another element type needs its own instantiation here.
template void general_matrix_product(TransposeOption, TransposeOption, Integer, Integer, Integer, double,
                                     const MatrixView<const double>&, const MatrixView<const double>&, double,
                                     const MatrixView<double>&);
template void general_matrix_product(TransposeOption, TransposeOption, Integer, Integer, Integer, Complex,
                                     const MatrixView<const Complex>&, const MatrixView<const Complex>&, Complex,
                                     const MatrixView<Complex>&);
template void symmetric_matrix_product(SideOption, Integer, Integer, double, const SymmetricMatrix<double>&,
                                       const MatrixView<const double>&, double, const MatrixView<double>&);
template void symmetric_matrix_product(SideOption, Integer, Integer, Complex, const SymmetricMatrix<Complex>&,
                                       const MatrixView<const Complex>&, Complex, const MatrixView<Complex>&);

}  // namespace xel
