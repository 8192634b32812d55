/*
 * Multiplies matrices stored as bands or envelopes and takes their norms, with direct loops over
 * the stored elements. A Band tells which rows each column has while a view finds the elements; an
 * Envelope does both for itself. Where one triangle stands for a symmetric matrix, products and
 * sums use each element off the diagonal a second time, for its mirror image. The products write
 * their results while operands are still needed, so the two must not share storage.
 */
#include "testsupport/band_tools.hpp"

#include <cmath>

#include "frame/finite.hpp"
#include "frame/letters.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::testsupport {

Band Band::of_kind(char kind, Integer m, Integer n, Integer kl, Integer ku)
{
    // A triangle drops the diagonals on its other side whatever number was passed: 'Y' with kl = 2
    // and ku = 1 gives below = 0, above = 1 and a symmetric band. Other letters keep both numbers.
    const bool lower_half = same_letter(kind, 'S'), upper_half = same_letter(kind, 'Y');
    return {m, n, upper_half || same_letter(kind, 'U') ? 0 : kl, lower_half || same_letter(kind, 'L') ? 0 : ku,
            lower_half || upper_half};
}

void multiply_band(const Band& band, const MatrixView<const double>& a, Integer p, const MatrixView<const double>& b,
                   const MatrixView<double>& c)
{
    for_each_element(band.rows, p, c, [](double& x) { x = 0.0; });
    for_each_in_band(band, [&](std::ptrdiff_t i, std::ptrdiff_t j) {
        axpy(p, a(i, j), row(b, j, 0), row(c, i, 0));
        // The same value stands at (j, i). The diagonal is its own mirror image and would count
        // twice.
        if (band.symmetric && i != j) axpy(p, a(i, j), row(b, i, 0), row(c, j, 0));
    });
}

void multiply_band_factors(const Band& band, const MatrixView<const double>& lower,
                           const MatrixView<const double>& upper, const MatrixView<double>& c)
{
    // Column j of upper has rows j - above to j, and column r of lower has rows r to r + below, so
    // i stays within the band of c. The limit rows - 1 matters where there are more columns than
    // rows. Both diagonals are read, so a unit diagonal must be stored as ones.
    for (std::ptrdiff_t j = 0; j < band.columns; ++j)
        for (std::ptrdiff_t r = band.first_row(j); r <= std::min(j, band.rows - 1); ++r)
            for (std::ptrdiff_t i = r; i < band.end_row(r); ++i) c(i, j) += lower(i, r) * upper(r, j);
}

double band_norm(char norm, const Band& band, const MatrixView<const double>& a)
{
    double result = 0.0;
    if (same_letter(norm, '1')) {
        for (std::ptrdiff_t j = 0; j < band.columns; ++j) {
            double sum = 0.0;
            for (std::ptrdiff_t i = band.first_row(j); i < band.end_row(j); ++i) sum += std::fabs(a(i, j));
            if (band.symmetric && j < band.rows) {  // the other half of the column lies in row j
                // In a lower triangle with below = 1, column 1 itself has a(1, 1) and a(2, 1), and
                // row 1 adds a(1, 0).
                const std::ptrdiff_t last = std::min(band.columns - 1, j + band.above);
                for (std::ptrdiff_t l = std::max<std::ptrdiff_t>(0, j - band.below); l <= last; ++l)
                    if (l != j) sum += std::fabs(a(j, l));
            }
            result = larger(result, sum);
        }
        return result;
    }
    if (same_letter(norm, 'F')) {
        ScaledSum sum;
        for_each_in_band(band, [&](std::ptrdiff_t i, std::ptrdiff_t j) {
            sum.add(a(i, j));
            if (band.symmetric && i != j) sum.add(a(i, j));
        });
        return sum.norm();
    }
    // Mirror images can't change the largest element, so symmetric bands need no extra step. An
    // empty band gives 0.
    for_each_in_band(band, [&](std::ptrdiff_t i, std::ptrdiff_t j) { result = larger(result, std::fabs(a(i, j))); });
    return result;
}

void multiply_envelope(const Envelope<const double>& lower, const double d[], const Envelope<double>& product)
{
    for (std::ptrdiff_t i = 0; i < lower.order; ++i)
        for (std::ptrdiff_t j = lower.first(i); j <= i; ++j) {
            double sum = 0.0;
            // Before the later of the two first columns one of the factors is zero: with rows that
            // begin at 0 and 2, the sum begins at k = 2. The diagonal of L is read like the rest,
            // so it must be stored even if it is all ones.
            for (std::ptrdiff_t k = std::max(lower.first(i), lower.first(j)); k <= j; ++k)
                sum += lower(i, k) * d[k] * lower(j, k);
            product(i, j) = sum;
        }
}

namespace {

enum class Part { lower, transposed, both };

// Goes through the envelope once. As part of the lower triangle a(i, k) takes row k of b to row i
// of c, as part of the transpose row i of b to row k of c; for both, the diagonal counts once.
void add_envelope_product(Part part, const Envelope<const double>& a, Integer n, const MatrixView<const double>& b,
                          const MatrixView<double>& c)
{
    for_each_element(a.order, n, c, [](double& x) { x = 0.0; });
    for (std::ptrdiff_t i = 0; i < a.order; ++i)
        for (std::ptrdiff_t k = a.first(i); k <= i; ++k) {
            if (part != Part::transposed) axpy(n, a(i, k), row(b, k, 0), row(c, i, 0));
            if (part == Part::transposed || (part == Part::both && i != k))
                axpy(n, a(i, k), row(b, i, 0), row(c, k, 0));
        }
}

}  // namespace

// The factors are applied from the right: L', then d, then L. With L = (1 0; 2 1), d = (3, 4) and
// b = (1, 1), c becomes (3, 1), then (9, 4), then (9, 22). d is read only for the diagonal factor,
// and w is used only for the lower one.
void multiply_by_envelope(const EnvelopeFactors& factors, const Envelope<const double>& a, const double d[], Integer n,
                          const MatrixView<const double>& b, const MatrixView<double>& c, const MatrixView<double>& w)
{
    if (n < 1) return;
    if (factors.whole) return add_envelope_product(Part::both, a, n, b, c);
    if (factors.transposed) add_envelope_product(Part::transposed, a, n, b, c);
    else copy_matrix<double>(a.order, n, b, c);
    if (factors.diagonal)
        for (std::ptrdiff_t i = 0; i < a.order; ++i) walk(n, row(c, i, 0), [&](double& x) { x *= d[i]; });
    if (!factors.lower) return;
    // add_envelope_product clears its result before it reads the operand, so what c holds has to
    // move to w first.
    copy_matrix<double>(a.order, n, c, w);
    add_envelope_product(Part::lower, a, n, w, c);
}

double envelope_norm(char norm, const Envelope<const double>& a, double sums[])
{
    const bool by_sums = same_letter(norm, '1');
    double result = 0.0;
    ScaledSum squares;
    if (by_sums) fill(a.order, 0.0, sums);
    for (std::ptrdiff_t i = 0; i < a.order; ++i)
        for (std::ptrdiff_t k = a.first(i); k <= i; ++k) {
            const double size = std::fabs(a(i, k));
            if (by_sums) {
                // Later rows still add to the sums of earlier columns, so the largest is looked
                // for only after the loop. For (1 2; 2 5) the sums end as 3 and 7.
                sums[i] += size;
                if (k != i) sums[k] += size;
            } else if (same_letter(norm, 'F')) {
                squares.add(size);
                if (k != i) squares.add(size);
            } else result = larger(result, size);
        }
    if (same_letter(norm, 'F')) return squares.norm();
    if (by_sums)
        for (std::ptrdiff_t i = 0; i < a.order; ++i) result = larger(result, sums[i]);
    return result;
}

}  // namespace xel::testsupport
