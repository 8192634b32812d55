#include "linalg/dense/column_interchanges.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// The norms of the columns: at first, and of what the steps have not reduced yet.
struct ColumnNorms {
    double *initial, *remaining;

    double relative(Integer j) const { return remaining[j] / initial[j]; }
    void move(Integer from, Integer to) const
    {
        std::swap(initial[from], initial[to]);
        remaining[to] = remaining[from];
    }
};

// The first of the columns k, ..., n-1 with the largest remaining norm.
Integer find_pivot(NextColumn choice, Integer k, Integer n, const ColumnNorms& norms)
{
    const bool relative = choice == NextColumn::relatively_largest;
    Integer pivot = k;
    double largest = 0.0;
    for (Integer j = k; j < n; ++j) {
        if (relative && !(norms.initial[j] > 0.0)) continue;
        const double size = relative ? norms.relative(j) : norms.remaining[j];
        if (size > largest) {
            largest = size;
            pivot = j;
        }
    }
    return pivot;
}

// Takes the element that has just moved into row k of R out of the norm of column j, or sums the norm anew where that
// would cancel.
void reduce_norm(Integer m, Integer k, Integer j, const MatrixView<double>& a, const ColumnNorms& norms)
{
    double& norm = norms.remaining[j];
    if (!(norm > 0.0)) return;
    const double t = std::fabs(a(k, j)) / norm, left = std::max(0.0, (1.0 - t) * (1.0 + t));
    const double ratio = norms.relative(j);
    if (1.0 + 0.01 * left * ratio * ratio > 1.0) norm *= std::sqrt(left);
    else norm = xel::norm(m - k - 1, column(a, k + 1, j));
}

}  // namespace

void factorise_with_interchanges(NextColumn choice, Integer m, Integer n, const MatrixView<double>& a, double scalars[],
                                 Integer interchanges[], double work[])
{
    const ColumnNorms norms{work, work + n};
    for (Integer j = 0; j < n; ++j) norms.initial[j] = norms.remaining[j] = norm(m, column(a, 0, j));

    for (Integer k = 0; k < std::min(m, n); ++k) {
        const Integer p = find_pivot(choice, k, n, norms);
        interchanges[k] = p;
        if (p > k) {
            exchange(m, column(a, 0, k), column(a, 0, p));
            norms.move(k, p);
        }
        reflect_column<double>(m, n, k, precision * norms.initial[k], a, scalars[k]);
        if (k + 1 == m) return;
        for (Integer j = k + 1; j < n; ++j) reduce_norm(m, k, j, a, norms);
    }
}

}  // namespace xel
