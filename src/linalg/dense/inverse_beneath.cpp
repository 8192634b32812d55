#include "linalg/dense/inverse_beneath.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/dense/row_panel.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/spread_matrix.hpp"

namespace xel {
namespace {

// The sums over k of x(j, k) y(k, i), less delta(j, i), for some rows j and each i, in twice the working precision.
template <int rows, class X, class Y, class Delta, class Store>
void add_up(Integer n, Integer row, Integer columns, X x, Y y, Delta delta, Store store)
{
    Panel panel;
    const Integer end = std::min(row + rows, n);
    for (Integer first = 0; first < columns; first += rows_abreast) {
        const Integer together = std::min(rows_abreast, columns - first);
        RowSums sums[rows] = {};
        for (Integer j = row; j < end; ++j)
            for (Integer r = 0; r < together; ++r) sums[j - row].high[r] = -delta(j, first + r);
        for (Integer start = 0; start < n; start += Panel::depth) {
            const Integer count = std::min(Panel::depth, n - start);
            panel.in_range = true;
            for (Integer k = 0; k < count; ++k)
                for (Integer r = 0; r < rows_abreast; ++r)
                    panel.put(r, k, r < together ? y(start + k, first + r) : 0.0);
            for (Integer j = row; j < end; ++j) {
                double factors[Panel::depth];
                for (Integer k = 0; k < count; ++k) factors[k] = x(j, start + k);
                add_products(panel, count, factors, 1, sums[j - row]);
            }
        }
        for (Integer j = row; j < end; ++j)
            for (Integer r = 0; r < together; ++r) store(j, first + r, sums[j - row].high[r] + sums[j - row].low[r]);
    }
}

}  // namespace

bool invert_beneath(Integer n, const MatrixView<double>& a)
{
    const SpreadMatrix<double> spread(n, n, a.from(1, 0));
    const MatrixView<double>& inverse = spread.view();
    for_each_in_tiles(n, n, true, [&](std::ptrdiff_t i, std::ptrdiff_t j) { inverse(i, j) = a(j, i); });
    for (Integer i = 0; i < n; ++i) inverse(i, i) = a(i, i);
    if (factorise_cholesky(n, inverse) != 0 || invert_from_cholesky(n, inverse) != 0) return false;
    // The inverse of a tiny matrix may be out of range; its largest element is on the diagonal.
    for (Integer i = 0; i < n; ++i)
        if (!std::isfinite(inverse(i, i))) return false;
    return true;
}

// In units that make its diagonal 1, the matrix has a smallest eigenvalue of x' A x / x' x, or little less, where x is
// the longest column of the inverse.
bool is_inverse_of_rounding_errors(Integer n, const MatrixView<const double>& a)
{
    const MatrixView<const double> inverse = a.from(1, 0);
    const auto size = [&](Integer i) { return std::sqrt(a(i, i)) * std::sqrt(inverse(i, i)); };
    Integer column = 0;
    for (Integer i = 1; i < n; ++i)
        if (size(i) > size(column)) column = i;

    double squares = 0.0;
    for (Integer i = 0; i < n; ++i) {
        const double element = i >= column ? inverse(i, column) : inverse(column, i);
        const double share = element / inverse(column, column) * (std::sqrt(a(i, i)) / std::sqrt(a(column, column)));
        squares += share * share;
    }
    // Singular matrices come to 2 or 3 rounding errors, those of condition 1e14 to almost a hundred.
    return 1.0 / (size(column) * size(column)) <= 4.0 * precision * squares;
}

bool refine_inverse(Integer n, double accuracy, const MatrixView<double>& a, const MatrixView<double>& residual,
                    double correction[], Integer& steps)
{
    const MatrixView<double> lower = a.from(1, 0);
    const auto matrix = [&](Integer i, Integer j) { return i <= j ? a(i, j) : a(j, i); };
    const auto inverse = [&](Integer i, Integer j) { return i >= j ? lower(i, j) : lower(j, i); };
    const auto identity = [](Integer i, Integer j) { return i == j ? 1.0 : 0.0; };
    const auto nothing = [](Integer, Integer) { return 0.0; };

    for (double previous = 1.0;;) {
        for (Integer j = 0; j < n; j += 8)
            add_up<8>(n, j, n, matrix, inverse, identity,
                      [&](Integer j, Integer i, double sum) { residual(j, i) = -sum; });

        double largest = 0.0, largest_correction = 0.0;
        // All corrections use the inverse as it was: the elements of row j stand in this row and in later ones, which
        // are not corrected yet.
        for (Integer j = 0; j < n; ++j) {
            add_up<1>(n, j, j + 1, inverse, residual, nothing,
                      [&](Integer, Integer i, double sum) { correction[i] = sum; });
            for (Integer i = 0; i <= j; ++i) {
                largest = larger(largest, std::fabs(lower(j, i)));
                largest_correction = larger(largest_correction, std::fabs(correction[i]));
                lower(j, i) += correction[i];
            }
        }
        const double ratio = largest_correction / largest;
        ++steps;
        if (!(ratio <= 0.5 * previous)) return false;
        if (ratio <= 2.0 * accuracy) return !is_inverse_of_rounding_errors(n, a);
        previous = ratio;
    }
}

}  // namespace xel
