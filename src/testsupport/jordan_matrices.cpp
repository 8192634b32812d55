/*
 * Repeats the eigenvalue of each Jordan block over its rows, then multiplies the eigenvectors x by
 * the block matrix J and by y', the inverse of x. The blocks must be expanded first, since forming
 * the product reads one value for each column. Real matrices keep conjugate pairs as 2 by 2
 * blocks, which a rotation can afterwards bring to a standard form.
 */
#include "testsupport/jordan_matrices.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/rotations.hpp"

namespace xel::testsupport {

// The blocks are expanded from the last one back, so that no value is overwritten before it is read.
void expand_blocks(Integer blocks, const Integer sizes[], Integer n, Complex values[])
{
    std::ptrdiff_t end = n;
    for (std::ptrdiff_t b = blocks - 1; b >= 0; --b) {
        // With sizes of at least 1 that add up to n, block b begins no earlier than values[b], so
        // the fill spares the values still to be read.
        const Complex value = values[b];
        const std::ptrdiff_t first = std::max<std::ptrdiff_t>(0, end - sizes[b]);
        std::fill(values + first, values + end, value);
        end = first;
    }
}

void form_from_jordan_blocks(Integer n, Integer blocks, const Integer sizes[], const Complex values[],
                             const JordanMatrices<Complex>& m)
{
    constexpr Complex unit{1.0, 0.0};
    copy_matrix<Complex>(n, n, m.x, m.z);
    for (std::ptrdiff_t i = 0; i < n; ++i) walk(n, column(m.z, 0, i), [=](Complex& x) { x *= values[i]; });
    std::ptrdiff_t first = 0;
    for (std::ptrdiff_t b = 0; b < blocks; first += sizes[b++])
        for (std::ptrdiff_t k = first; k + 1 < first + sizes[b]; ++k)
            axpy(n, unit, column(m.x, 0, k), column(m.z, 0, k + 1));
    general_matrix_product<Complex>(NoTranspose, ConjugateTranspose, n, n, n, unit, m.z, m.y, {0.0, 0.0}, m.a);
}

void expand_blocks(const RealBlocks& blocks, Integer n, double re[], double im[])
{
    // Once the values of empty blocks are gone, no value is overwritten before it is read.
    std::ptrdiff_t unread = 0;
    // An empty block has values but no rows: sizes 1, 0, -1 with re 5, 9, 2 and im 0, 9, 3 become
    // re 5, 2, 2 and im 0, 3, -3.
    for (std::ptrdiff_t b = 0; b < blocks.count; ++b)
        if (blocks.sizes[b] != 0) {
            re[unread] = re[b];
            im[unread++] = im[b];
        }
    std::ptrdiff_t end = n;
    for (std::ptrdiff_t b = blocks.count - 1; b >= 0; --b) {
        if (blocks.sizes[b] == 0) continue;
        const double x = re[--unread], y = im[unread];
        const bool pairs = blocks.sizes[b] < 0;
        const std::ptrdiff_t first = std::max<std::ptrdiff_t>(0, end - RealBlocks::rows(blocks.sizes[b]));
        for (std::ptrdiff_t i = first; i < end; ++i) {
            re[i] = x;
            im[i] = !pairs ? 0.0 : (i - first) % 2 == 0 ? y : -y;
        }
        end = first;
    }
}

void form_from_jordan_blocks(Integer n, const RealBlocks& blocks, const double re[], const double im[],
                             const MatrixView<double>& a, const MatrixView<const double>& x,
                             const MatrixView<const double>& y, const MatrixView<double>& w)
{
    copy_matrix<double>(n, n, x, w);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        scale(n, re[j], column(w, 0, j));
        if (im[j] == 0.0 || j + 1 == n) continue;
        scale(n, re[j], column(w, 0, j + 1));
        // The pair's block of J is re, im over -im, re. Both updates read x, because the columns
        // of w are already scaled.
        axpy(n, -im[j], column(x, 0, j + 1), column(w, 0, j));
        axpy(n, im[j], column(x, 0, j), column(w, 0, j + 1));
        ++j;
    }
    std::ptrdiff_t first = 0;
    for (std::ptrdiff_t b = 0; b < blocks.count; ++b) {
        const std::ptrdiff_t end = first + RealBlocks::rows(blocks.sizes[b]), step = blocks.sizes[b] > 0 ? 1 : 2;
        for (std::ptrdiff_t k = first; k + step < end; ++k) axpy(n, 1.0, column(x, 0, k), column(w, 0, k + step));
        first = end;
    }
    general_matrix_product<double>(NoTranspose, Transpose, n, n, n, 1.0, w, y, 0.0, a);
}

void standardise_pair(Integer n, std::ptrdiff_t i, const JordanMatrices<double>& m, bool has_factor)
{
    const auto with_each_pair_of_lines = [&](auto turn_lines) {
        // Rows of x, y and a turn together with the columns of a, so a = x J y' still holds;
        // turning the columns of w keeps the product w x.
        for (const MatrixView<double>& matrix : {m.x, m.y, m.a}) turn_lines(row(matrix, i, 0), row(matrix, i + 1, 0));
        turn_lines(column(m.a, 0, i), column(m.a, 0, i + 1));
        if (has_factor) turn_lines(column(m.w, 0, i), column(m.w, 0, i + 1));
    };
    const double sum = m.a(i, i + 1) + m.a(i + 1, i), difference = m.a(i, i) - m.a(i + 1, i + 1);
    const double size = modulus(difference, sum);
    if (size != 0.0) {
        // c never falls below sqrt(0.5). Diagonal elements 3 and 1 with sum 0 give size 2 and c =
        // s = sqrt(0.5).
        const double c = std::sqrt(0.5 * std::fabs(sum) / size + 0.5);
        const double s = (sum > 0.0 ? -0.5 : 0.5) * difference / (size * c);
        with_each_pair_of_lines([=](auto x, auto y) { rotate(n, {c, s}, x, y); });
    }
    // The diagonal elements are equal by now, so the exchange only swaps the two others.
    if (m.a(i + 1, i) < 0.0) with_each_pair_of_lines([=](auto x, auto y) { exchange(n, x, y); });
}

}  // namespace xel::testsupport
