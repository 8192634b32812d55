/*
 * Moves rows and columns whose eigenvalue already stands on the diagonal to the ends of a matrix,
 * then scales the rest by powers of the radix until no factor brings a real gain or the passes run
 * out. The array scale records both kinds of change, factors inside the active range and row
 * numbers outside it. Carrying eigenvectors back reads that record, so it needs the same job,
 * range and scale, and it undoes the scaling before the interchanges.
 */
#include "linalg/factor/balancing.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Whether row j has no element in the range beside the diagonal.
template <class T>
bool isolated(const MatrixView<T>& a, std::ptrdiff_t j, ActiveRange range)
{
    for (std::ptrdiff_t i = range.first; i < range.end; ++i)
        if (i != j && !equals(a(j, i), 0.0)) return false;
    return true;
}

// Each find shrinks the range, which may isolate a row that was not so before, so the search
// starts again. With the rows (1, 2) and (0, 3), row 1 stays at the end, then row 0 is alone, and
// the range 0, 1 is returned.
template <class T>
ActiveRange permute(std::ptrdiff_t n, const MatrixView<T>& a, double scale[])
{
    ActiveRange active{0, n};
    const auto interchange = [&](std::ptrdiff_t j, std::ptrdiff_t m) {
        scale[m] = static_cast<double>(j + 1);
        if (j == m) return;
        // Below active.end both columns hold zeros, and so do both rows left of active.first; the
        // exchanges leave those parts out.
        exchange(active.end, column(a, 0, j), column(a, 0, m));
        exchange(n - active.first, row(a, j, active.first), row(a, m, active.first));
    };
    for (std::ptrdiff_t j = n - 1; j >= 0; --j) {
        if (!isolated(a, j, active)) continue;
        interchange(j, active.end - 1);
        if (active.end == 1) return active;
        // The step of the loop then leads to the new last row.
        j = --active.end;
    }
    for (std::ptrdiff_t j = 0; j < active.end; ++j) {
        if (!isolated(a.transposed(), j, active)) continue;
        interchange(j, active.first);
        j = active.first++;
    }
    return active;
}

// The sum of the absolute values in row i of the active range without the diagonal.
template <class T>
double off_diagonal_sum(const MatrixView<T>& a, std::ptrdiff_t i, ActiveRange active)
{
    return absolute_sum(i - active.first, row(a, i, active.first)) + absolute_sum(active.end - i - 1, row(a, i, i + 1));
}

// The power of the radix for column i, whose reciprocal goes to row i; 1 when little would be gained.
template <class T>
double scale_factor(std::ptrdiff_t n, const MatrixView<T>& a, std::ptrdiff_t i, ActiveRange active, double scale,
                    double radix)
{
    double c = off_diagonal_sum(a.transposed(), i, active);
    const double r = off_diagonal_sum(a, i, active), sum = c + r;
    if (c == 0.0 || r == 0.0 || !std::isfinite(sum)) return 1.0;

    // The whole factor and every element stay in range.
    constexpr double bound = 1e307;
    // The factor multiplies scale and the column, which highest keeps below the bound; lowest does
    // so for the row, which is divided by it.
    const double highest = bound / std::max({1.0, scale, largest_size(active.end, column(a, 0, i))});
    const double lowest = std::max({1.0, 1.0 / scale, largest_size(n - active.first, row(a, i, active.first))}) / bound;
    double f = 1.0;
    // Column and row move in opposite directions, so their ratio changes by the square of the
    // radix, and (c + r) / f is the new sum. With radix 10, c = 1 and r = 1000, f becomes 10 and
    // the sum falls from 1001 to 110.
    for (; c < r / radix && f * radix <= highest; c *= radix * radix) f *= radix;
    for (; c >= r * radix && f / radix >= lowest; c /= radix * radix) f /= radix;
    return (c + r) / f < 0.95 * sum ? f : 1.0;
}

}  // namespace

template <class T>
ActiveRange balance(BalancingJob job, std::ptrdiff_t n, const MatrixView<T>& a, double scale[])
{
    const ActiveRange active = job.permutes ? permute(n, a, scale) : ActiveRange{0, n};
    std::fill(scale + active.first, scale + active.end, 1.0);

    // Every change makes the sums smaller, but for the rounding of denormalised numbers.
    bool changed = job.scales;
    for (int pass = 0; changed && pass < 1000; ++pass) {
        changed = false;
        for (std::ptrdiff_t i = active.first; i < active.end; ++i) {
            const double f = scale_factor(n, a, i, active, scale[i], job.radix);
            if (f == 1.0) continue;
            scale[i] *= f;
            // The parameter scale hides the function of that name. Reciprocal factors for row and
            // column preserve the eigenvalues.
            xel::scale(n - active.first, 1.0 / f, row(a, i, active.first));
            xel::scale(active.end, f, column(a, 0, i));
            changed = true;
        }
    }
    return active;
}

template <class T>
void undo_balancing(BalancingJob job, SideOption side, std::ptrdiff_t n, ActiveRange active, const double scale[],
                    std::ptrdiff_t m, const MatrixView<T>& v)
{
    if (job.scales && active.end - active.first > 1)
        for (std::ptrdiff_t i = active.first; i < active.end; ++i)
            xel::scale(m, side == RightSide ? scale[i] : 1.0 / scale[i], row(v, i, 0));
    if (!job.permutes) return;

    const auto put_back = [&](std::ptrdiff_t i) {
        const std::ptrdiff_t k = static_cast<std::ptrdiff_t>(scale[i]) - 1;
        if (k != i) exchange(m, row(v, i, 0), row(v, k, 0));
    };
    // The interchanges don't commute, so they are undone from the last one recorded to the first.
    for (std::ptrdiff_t i = active.first - 1; i >= 0; --i) put_back(i);
    for (std::ptrdiff_t i = active.end; i < n; ++i) put_back(i);
}

template ActiveRange balance(BalancingJob, std::ptrdiff_t, const MatrixView<double>&, double[]);
template ActiveRange balance(BalancingJob, std::ptrdiff_t, const MatrixView<Complex>&, double[]);
template void undo_balancing(BalancingJob, SideOption, std::ptrdiff_t, ActiveRange, const double[], std::ptrdiff_t,
                             const MatrixView<double>&);
template void undo_balancing(BalancingJob, SideOption, std::ptrdiff_t, ActiveRange, const double[], std::ptrdiff_t,
                             const MatrixView<Complex>&);

}  // namespace xel
