/*
 * Reduces the active range by elimination one column at a time, and later builds the
 * transformation from what that leaves. Step j picks the pivot in column j - 1, exchanges rows and
 * columns, and keeps the multipliers where the zeros would be. Only then does column j receive the
 * row operations of all steps so far. The multipliers for column j of V thus lie in column j - 1
 * of H, and forming V needs the same active range and the partners.
 */
#include "linalg/dense/elementary_reduction.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/factor/view_products.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

void eliminate_to_hessenberg(std::ptrdiff_t n, ActiveRange active, const MatrixView<double>& a, Integer partner[])
{
    const auto [first, end] = active;
    const std::ptrdiff_t second = first + 1;
    if (second >= end) return;

    // Column by column: to be eliminated, a column needs all of its rows in their final form, but nothing of the
    // columns after it.
    for (std::ptrdiff_t j = second; j < n; ++j) {
        // Columns after the active range have no pivot of their own, but still need the row
        // operations below.
        if (j < end) {
            std::ptrdiff_t pivot = j;
            for (std::ptrdiff_t i = j + 1; i < end; ++i)
                if (std::fabs(a(i, j - 1)) > std::fabs(a(pivot, j - 1))) pivot = i;
            partner[j] = static_cast<Integer>(pivot + 1);
            if (pivot != j) {
                // The row exchange begins at column first, so that earlier multipliers move with
                // their rows. The same exchange of columns keeps the eigenvalues.
                exchange(n - first, column(a.transposed(), first, pivot), column(a.transposed(), first, j));
                exchange(end, column(a, 0, pivot), column(a, 0, j));
            }
            const Strided<double> multipliers = column(a, j + 1, j - 1);
            // If the largest element is 0, so are those beneath it, and they already serve as
            // multipliers.
            if (a(j, j - 1) != 0.0) {
                divide(end - j - 1, a(j, j - 1), multipliers);
                multiply<double>(NoTranspose, end, end - j - 1, 1.0, a.from(0, j + 1), multipliers, 1.0,
                                 column(a, 0, j));
            }
        }
        // With first = 0, end = 5 and j = 2, done is 3: rows 1 and 2 are solved for, then their
        // multiples are subtracted from rows 3 and 4. The diagonal of that triangle holds
        // subdiagonal elements of H, which UnitTriangular keeps out.
        const std::ptrdiff_t done = std::min(j + 1, end);
        solve_columns<double>({a.from(second, first), LowerTriangle, NoTranspose, UnitTriangular},
                              static_cast<Integer>(done - second), 1, a.from(second, j));
        multiply<double>(NoTranspose, end - done, done - second, -1.0, a.from(done, first), column(a, second, j), 1.0,
                         column(a, done, j));
    }
}

void form_elimination_factor(std::ptrdiff_t n, ActiveRange active, const Integer partner[],
                             const MatrixView<const double>& h, const MatrixView<double>& v)
{
    for_each_element(n, n, v, [](double& element) { element = 0.0; });
    for (std::ptrdiff_t i = 0; i < n; ++i) v(i, i) = 1.0;

    const std::ptrdiff_t second = active.first + 1, size = active.end - second;
    // Interchanges are undone from the last to the first. Those done so far touch only rows after
    // i, so row i can be filled just before its own.
    for (std::ptrdiff_t i = active.end - 1; i >= second; --i) {
        for (std::ptrdiff_t j = second; j < i; ++j) v(i, j) = h(i, j - 1);
        const std::ptrdiff_t other = partner[i] - 1;
        if (other != i) exchange(size, column(v.transposed(), second, i), column(v.transposed(), second, other));
    }
}

}  // namespace xel
