/*
 * Factorises and solves with rows of varying length stored end to end, where row i covers the
 * columns i + 1 - row[i] to i. No table of row starts exists: each routine finds them by adding or
 * subtracting lengths, which therefore must have passed accepts_envelope. factorise_row has to run
 * for ascending i, with each returned pivot put into d before the next row. solve_envelope then
 * chains up to three steps, each working in place on the result of the one before.
 */
#include "linalg/dense/envelope.hpp"

#include <algorithm>
#include <cstdint>

#include "linalg/dense/long_sum.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

double long_dot(std::ptrdiff_t n, const double x[], const double y[])
{
    return long_sum(n, [=](std::ptrdiff_t k) { return x[k] * y[k]; });
}

void solve_lower(Integer n, const double l[], const Integer row[], Integer columns, const MatrixView<double>& b)
{
    for (Integer i = 0; i < n; l += row[i++]) {
        // For i = 4 and a length of 3, beside and first are both 2: l[0] and l[1] belong to
        // columns 2 and 3. The one on the diagonal is never used.
        const std::ptrdiff_t beside = row[i] - 1, first = i - beside;
        // long_dot needs adjacent elements, so only a column without gaps can use it.
        for (Integer j = 0; j < columns; ++j)
            b(i, j) -= b.down == 1 ? long_dot(beside, l, &b(first, j)) : dot(beside, l, column(b, first, j));
    }
}

void solve_transposed(Integer n, const double l[], const Integer row[], Integer columns, const MatrixView<double>& b)
{
    for (Integer i = 0; i < n; ++i) l += row[i];
    // Row i of L is column i of L'. Once all later rows are done, b(i, j) is final and its
    // multiples are taken from the elements above.
    for (Integer i = n - 1; i >= 0; --i) {
        l -= row[i];
        const std::ptrdiff_t beside = row[i] - 1, first = i - beside;
        for (Integer j = 0; j < columns; ++j) axpy(beside, -b(i, j), l, column(b, first, j));
    }
}

}  // namespace

bool accepts_envelope(const Report& report, Integer n, Integer lal, const Integer row[], const char* row_name)
{
    if (!report.at_least("n", n, 1)) return false;
    // The sum may exceed 32 bits: 65536 full rows have 2147516416 elements.
    std::int64_t elements = 0;
    for (Integer i = 0; i < n; ++i) {
        elements += row[i];
        if (row[i] >= 1 && row[i] <= i + 1) continue;
        const Text name("row[%ld]", i);
        // at_least reports a length below 1 itself; if it passes, the row must be too long.
        if (report.at_least(name, row[i], 1))
            report.error<XE_2_INT_ARG_GT>(row_name != nullptr ? row_name : static_cast<const char*>(name), row[i], "i",
                                          i, "row[i]", "i+1");
        return false;
    }
    return report.at_least("lal", lal, "row[0]+..+row[n-1]", elements);
}

double factorise_row(Integer i, std::ptrdiff_t start_i, const Integer row[], const double a[], double l[],
                     const double d[])
{
    // Indices such that column k of row i is l_i[k].
    const std::ptrdiff_t first_i = i + 1 - row[i], origin_i = start_i - first_i;
    // Goes back to the start of row first_i. For lengths 1, 2, 2, 3 and i = 3, start_i is 5 and
    // first_i is 1, so start_j becomes 5 - 2 - 2 = 1.
    std::ptrdiff_t start_j = start_i;
    for (std::ptrdiff_t j = first_i; j < i; ++j) start_j -= row[j];
    for (std::ptrdiff_t j = first_i; j < i; start_j += row[j++]) {
        const std::ptrdiff_t first_j = j + 1 - row[j], first = std::max(first_i, first_j);
        // Row i still holds elements of L D while row j is already one of L, so their product
        // needs no D. Columns before the later of both starts add nothing.
        l[origin_i + j] = a[origin_i + j] - long_dot(j - first, l + origin_i + first, l + start_j - first_j + first);
    }
    // Up to here the row is that of L D.
    double pivot = a[origin_i + i];
    // Divides D out, so d[k] must not be 0. A product of 6 with d[k] = 4 leaves 1.5 in L and takes
    // 9 from the pivot.
    for (std::ptrdiff_t k = first_i; k < i; ++k) {
        const double product = l[origin_i + k];
        l[origin_i + k] = product / d[k];
        pivot -= product * l[origin_i + k];
    }
    l[origin_i + i] = 1.0;
    return pivot;
}

bool uses_diagonal(Xel_SkylineSolve system) { return system == Xel_LDLTX || system == Xel_LDX || system == Xel_DLTX; }

void divide_rows(Integer n, const double d[], Integer columns, const MatrixView<double>& b)
{
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < columns; ++j) b(i, j) /= d[i];
}

void solve_envelope(Xel_SkylineSolve system, Integer n, const EnvelopeFactors& factors, Integer columns,
                    const MatrixView<double>& b)
{
    const auto is_one_of = [system](auto... systems) { return ((system == systems) || ...); };
    // The order is that of L y = b, D z = y, L' x = z; a system without one of the factors skips
    // its step.
    if (is_one_of(Xel_LDLTX, Xel_LDX, Xel_LLTX, Xel_LX)) solve_lower(n, factors.l, factors.row, columns, b);
    if (uses_diagonal(system)) divide_rows(n, factors.d, columns, b);
    if (is_one_of(Xel_LDLTX, Xel_DLTX, Xel_LLTX, Xel_LTX)) solve_transposed(n, factors.l, factors.row, columns, b);
}

}  // namespace xel
