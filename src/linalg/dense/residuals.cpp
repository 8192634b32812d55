/*
 * Forms A X - B in pair sums and stores it with the sign turned. The work goes by blocks of rows
 * and, within them, by groups of columns of X. For each group the sums start from -B, then one
 * stretch of the rows after another is put into the panel and multiplied by all columns of the
 * group. The high and low parts live on from stretch to stretch and are joined only at the end.
 */
#include "linalg/dense/residuals.hpp"

#include <algorithm>

#include "linalg/dense/row_panel.hpp"

namespace xel {
namespace {

// So many columns of X are taken together while the rows are at hand.
constexpr int columns_together = 8;

// Elements k, ..., k + count - 1 of the rows from i on; rows that are missing become zeros.
void fill(Panel& panel, const SquareMatrix& a, Integer i, Integer rows, Integer k, Integer count)
{
    // put can only clear the flag, so it is set anew for each filling.
    panel.in_range = true;
    for (Integer r = 0; r < rows; ++r) {
        // Counts the elements left of the diagonal, which a symmetric matrix supplies from the
        // column above it. For row 130 and k = 128 there are two, read as (128, 130) and (129,
        // 130); the rest come from the row itself.
        const Integer beyond = a.symmetric ? std::clamp(i + r - k, 0, count) : 0;
        for (Integer l = 0; l < beyond; ++l) panel.put(r, l, a.at(k + l, i + r));
        for (Integer l = beyond; l < count; ++l) panel.put(r, l, a.at(i + r, k + l));
    }
    // The sums are formed for all rows of the panel, so what an earlier filling left here must not
    // remain.
    for (Integer r = rows; r < rows_abreast; ++r)
        for (Integer l = 0; l < count; ++l) panel.put(r, l, 0.0);
}

}  // namespace

void find_residuals(const SquareMatrix& a, Integer n, Integer columns, const MatrixView<const double>& b,
                    const MatrixView<const double>& x, const MatrixView<double>& r)
{
    Panel panel;
    RowSums sums[columns_together];
    for (Integer i = 0; i < n; i += rows_abreast) {
        const Integer rows = std::min(rows_abreast, n - i);
        for (Integer j = 0; j < columns; j += columns_together) {
            const Integer together = std::min(columns_together, columns - j);
            for (Integer c = 0; c < together; ++c) {
                sums[c] = {};
                for (Integer l = 0; l < rows; ++l) sums[c].high[l] = -b(i + l, j + c);
            }
            for (Integer k = 0; k < n; k += Panel::depth) {
                const Integer count = std::min(Panel::depth, n - k);
                fill(panel, a, i, rows, k, count);
                for (Integer c = 0; c < together; ++c) add_products(panel, count, &x(k, j + c), x.down, sums[c]);
            }
            // Only here are the two parts rounded into one number. Rows past the end of the matrix
            // are left out.
            for (Integer c = 0; c < together; ++c)
                for (Integer l = 0; l < rows; ++l) r(i + l, j + c) = -(sums[c].high[l] + sums[c].low[l]);
        }
    }
}

}  // namespace xel
