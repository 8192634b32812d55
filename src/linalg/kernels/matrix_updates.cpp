/*
 * Adds products of A with itself, or of A and B both ways round, to one triangle of a symmetric or
 * Hermitian C. without_products() first settles the updates that need no product. A transposed
 * update then scales the triangle and adds multiples of rows to it; the other kind finishes each
 * element from inner products and applies beta there through scaled(). Elements outside the chosen
 * triangle are left alone.
 */
#include "linalg/kernels/matrix_updates.hpp"

#include "linalg/kernels/inner_products.hpp"

namespace xel {
namespace {

template <class T>
Region triangle(const RankUpdate<T>& update)
{
    return update.uplo == UpperTriangle ? upper_triangle : lower_triangle;
}

// beta c_ij. Of a Hermitian matrix only the real part of the diagonal counts, and beta is a real factor.
template <class T>
T scaled(const RankUpdate<T>& update, std::ptrdiff_t i, std::ptrdiff_t j)
{
    // With a beta of 2, a Hermitian c_ii of (3, 1) gives (6, 0).
    const T c = update.c(i, j);
    if constexpr (std::is_same_v<T, Complex>) {
        if (update.hermitian) return i == j ? Complex{update.beta.re * c.re, 0.0} : c * update.beta.re;
    }
    return update.beta * c;
}

template <class T>
void scale(const RankUpdate<T>& update)
{
    // A Hermitian matrix goes on even with a beta of 1, since the imaginary parts of its diagonal
    // have to be cleared; the loop then writes to the diagonal alone.
    if (update.beta == one<T> && !update.hermitian) return;
    const Region region = triangle(update);
    for (Integer i = 0; i < update.n; ++i)
        for (std::ptrdiff_t j = region.first(i, update.n); j < region.end(i, update.n); ++j)
            if (update.beta == T{}) update.c(i, j) = T{};
            else if (update.beta != one<T> || i == j) update.c(i, j) = scaled(update, i, j);
}

// Returns true when nothing is left to do. With an alpha of 0 and a beta of 1, C stays exactly as
// it is, even the imaginary parts of a Hermitian diagonal. If only k is 0 and beta isn't 1, it
// returns false, and the caller scales C while adding empty sums.
template <class T>
bool without_products(const RankUpdate<T>& update)
{
    if (update.n == 0 || ((update.alpha == T{} || update.k == 0) && update.beta == one<T>)) return true;
    if (update.alpha != T{}) return false;
    scale(update);
    return true;
}

}  // namespace

template <class T>
void rank_k_update(const RankUpdate<T>& update, const MatrixView<const T>& a)
{
    if (without_products(update)) return;
    const Integer n = update.n, k = update.k;
    const bool hermitian = update.hermitian;
    const auto scaling = hermitian ? Factor<T>::by_real_part : Factor<T>::by_scale;

    if (update.transposed) {
        scale(update);
        // Row i of this factor is column i of A, so row i of C gets row l of A times alpha a_li,
        // with a_li conjugated if Hermitian.
        const Factor<T> columns{a.transposed(), hermitian, true, scaling, update.alpha};
        return add_products<T>({update.c, n, n, k, columns, {a}, triangle(update)});
    }
    // Holds no matrix: it serves to apply alpha to a finished sum by the same rule as in the other
    // branch.
    const Factor<T> product{{}, false, false, scaling, update.alpha};
    for_each_inner_product<T, 1>(n, n, k, {Factor<T>{a}}, {Factor<T>{a.transposed(), hermitian}}, triangle(update),
                                 whole_matrix, [&](std::ptrdiff_t i, std::ptrdiff_t j, const std::array<T, 1>& sum) {
                                     const T own = product.prepared(sum[0]);
                                     update.c(i, j) = update.beta == T{} ? own : own + scaled(update, i, j);
                                 });
}

template <class T>
void rank_2k_update(const RankUpdate<T>& update, const MatrixView<const T>& a, const MatrixView<const T>& b)
{
    if (without_products(update)) return;
    const Integer n = update.n, k = update.k;
    const bool hermitian = update.hermitian;
    const T alpha = update.alpha;
    constexpr bool complex = std::is_same_v<T, Complex>;
    // In a Hermitian update the second product is the conjugate transpose of the first, so its
    // alpha is conjugated too: (1, 2) becomes (1, -2).
    T second_alpha = alpha;
    if constexpr (complex)
        if (hermitian) second_alpha = conjugate(alpha);

    const MatrixView<const T> a_turned = a.transposed(), b_turned = b.transposed();
    if (update.transposed) {
        scale(update);
        // Each alpha stays with its left factor: from_a is paired with B and from_b with A,
        // whichever product goes first.
        const Factor<T> from_a{a_turned, hermitian, true, Factor<T>::by_scale, alpha};
        const Factor<T> from_b{b_turned, hermitian, true, Factor<T>::by_scale, second_alpha};
        // Real products come the other way round.
        if (complex) add_two_products<T>({update.c, n, n, k, from_a, {b}, triangle(update)}, from_b, {a});
        else add_two_products<T>({update.c, n, n, k, from_b, {a}, triangle(update)}, from_a, {b});
        return;
    }
    for_each_inner_product<T, 2>(n, n, k, {Factor<T>{a}, Factor<T>{b}},
                                 {Factor<T>{b_turned, hermitian}, Factor<T>{a_turned, hermitian}}, triangle(update),
                                 whole_matrix, [&](std::ptrdiff_t i, std::ptrdiff_t j, const std::array<T, 2>& sum) {
                                     const T first = alpha * sum[0], second = second_alpha * sum[1];
                                     T& result = update.c(i, j);
                                     // The grouping affects the rounding: with first = 1e16,
                                     // second = -1e16 and a scaled old value of 1, the form for a
                                     // complex upper triangle gives 1 and the last one 0.
                                     if (update.beta == T{}) result = first + second;
                                     else if (complex && update.uplo == UpperTriangle)
                                         result = (first + second) + scaled(update, i, j);
                                     else result = first + (second + scaled(update, i, j));
                                 });
}

template void rank_k_update(const RankUpdate<double>&, const MatrixView<const double>&);
template void rank_k_update(const RankUpdate<Complex>&, const MatrixView<const Complex>&);
template void rank_2k_update(const RankUpdate<double>&, const MatrixView<const double>&,
                             const MatrixView<const double>&);
template void rank_2k_update(const RankUpdate<Complex>&, const MatrixView<const Complex>&,
                             const MatrixView<const Complex>&);

}  // namespace xel
