/*
 * Applies the inverse of a preconditioner to y by a forward sweep, a scaling with the diagonal and
 * a backward sweep over sparse rows, whose entries and columns are numbered from 1. Where a
 * triangle is stored by rows, multiply_row gathers the elements already found. Where the stored
 * rows serve as columns of a transposed triangle, subtract_row spreads each element once it is
 * final. The sweeps check nothing themselves; for the two kinds of factors, is_intact tests the
 * arrays beforehand.
 */
#include "linalg/sparse/preconditioners.hpp"

#include <algorithm>

#include "linalg/kernels/vectors.hpp"
#include "linalg/sparse/coordinates.hpp"

namespace xel::sparse {
namespace {

// The sum over the entries first, ..., end - 1, counted from 1, and what they take from the elements of x.
double multiply_row(const double a[], const Integer column[], Integer first, Integer end, const double x[])
{
    double sum = 0.0;
    // With first = 3 and end = 5 this reads a[2] and a[3]; first == end is an empty part and gives
    // 0.
    for (Integer k = first - 1; k < end - 1; ++k) sum += a[k] * x[column[k] - 1];
    return sum;
}
void subtract_row(const double a[], const Integer column[], Integer first, Integer end, double factor, double x[])
{
    for (Integer k = first - 1; k < end - 1; ++k) x[column[k] - 1] -= a[k] * factor;
}

// Whether each row has its diagonal element, which diagonal(i) is the number of, and no entries but its own.
template <class Diagonal>
bool are_rows_intact(Kind kind, Integer n, Integer la, const Integer row[], const Integer column[],
                     const Integer start[], Diagonal diagonal)
{
    // As the starts ascend, bounding start[0] and start[n] bounds the entries of all rows. n < 1
    // is tested first, because start[n] is read after it.
    if (n < 1 || start[0] < 1 || !std::is_sorted(start, start + n + 1) || start[n] - 1 > la) return false;
    const Integer first = start[0] - 1;
    if (check_list(n, start[n] - start[0], row + first, column + first, kind).fault != ListFault::none) return false;
    for (Integer i = 0; i < n; ++i) {
        const Integer k = diagonal(i);
        // k is held within the row before it indexes anything. This also proves that the row isn't
        // empty, so start[i + 1] - 2 below is an entry of its own.
        if (k < start[i] || k >= start[i + 1] || row[k - 1] != i + 1 || column[k - 1] != i + 1) return false;
        if (row[start[i] - 1] != i + 1 || row[start[i + 1] - 2] != i + 1) return false;
    }
    return true;
}

bool holds_permutation(Integer n, const Integer p[], Integer seen[])
{
    std::fill(seen, seen + n, 0);
    // The range is tested before p[i] indexes seen. In this way n numbers without a repeat must be
    // a permutation: {2, 3, 1} passes, {2, 2, 1} fails at its second element.
    for (Integer i = 0; i < n; ++i)
        if (p[i] < 1 || p[i] > n || seen[p[i] - 1]++ != 0) return false;
    return true;
}

}  // namespace

void IncompleteLu::solve(const double y[], double x[], double scratch[]) const
{
    // The diagonal of L is an implied 1, so nothing is divided. scratch is in the order of
    // elimination, and row k needs the elements before k finished.
    for (Integer k = 0; k < n; ++k) scratch[k] = y[p[k] - 1] - multiply_row(a, column, start[k], diagonal[k], scratch);
    for (Integer k = n - 1; k >= 0; --k) {
        scratch[k] = scratch[k] * a[diagonal[k] - 1] - multiply_row(a, column, diagonal[k] + 1, start[k + 1], scratch);
        x[q[k] - 1] = scratch[k];
    }
}

void IncompleteLu::solve_transposed(const double y[], double x[], double scratch[]) const
{
    for (Integer k = 0; k < n; ++k) scratch[k] = y[q[k] - 1];
    for (Integer k = 0; k < n; ++k) {
        // Row k of U is column k of U', so it is spread before D scales scratch[k]; the scaled
        // value would be wrong here.
        subtract_row(a, column, diagonal[k] + 1, start[k + 1], scratch[k], scratch);
        scratch[k] *= a[diagonal[k] - 1];
    }
    for (Integer k = n - 1; k >= 0; --k) {
        subtract_row(a, column, start[k], diagonal[k], scratch[k], scratch);
        x[p[k] - 1] = scratch[k];
    }
}

bool IncompleteLu::is_intact(Integer la, const Integer row[], Integer seen[]) const
{
    return are_rows_intact(Kind::general, n, la, row, column, start, [&](Integer i) { return diagonal[i]; }) &&
           holds_permutation(n, p, seen) && holds_permutation(n, q, seen);
}

void CholeskyFactor::solve(const double y[], double x[], double scratch[]) const
{
    for (Integer k = 0; k < n; ++k)
        scratch[k] = y[p[k] - 1] - multiply_row(a, column, start[k], start[k + 1] - 1, scratch);
    // This waits for the end of the forward sweep, whose later rows need the unscaled elements.
    // With start[k + 1] = 4 the last entry is number 3, at a[2].
    for (Integer k = 0; k < n; ++k) scratch[k] *= a[start[k + 1] - 2];
    for (Integer k = n - 1; k >= 0; --k) {
        subtract_row(a, column, start[k], start[k + 1] - 1, scratch[k], scratch);
        x[p[k] - 1] = scratch[k];
    }
}

bool CholeskyFactor::is_intact(Integer la, const Integer row[], Integer seen[]) const
{
    // For an empty row the diagonal's number would be start[i] - 1, which is refused as lying
    // before the row.
    return are_rows_intact(Kind::symmetric, n, la, row, column, start, [&](Integer i) { return start[i + 1] - 1; }) &&
           holds_permutation(n, p, seen);
}

// Ends with the product with the diagonal.
template <class Diagonal>
void Relaxation::solve_lower(Diagonal diagonal, const double y[], double x[]) const
{
    // The preconditioner is (D + omega L) D^-1 (D + omega U) / (omega (2 - omega)), so its inverse
    // begins with this factor: 0.75 for omega = 1.5, and 1 for omega = 1.
    copy_scaled(n, omega * (2.0 - omega), y, x);
    for (Integer i = 0; i < n; ++i)
        x[i] = (x[i] - omega * multiply_row(a, column, start[i], diagonal(i), x)) * reciprocals[i];
    for (Integer i = 0; i < n; ++i) x[i] *= a[diagonal(i) - 1];
}

void Relaxation::solve(const Integer diagonal[], const double y[], double x[]) const
{
    solve_lower([&](Integer i) { return diagonal[i]; }, y, x);
    for (Integer i = n - 1; i >= 0; --i)
        x[i] = (x[i] - omega * multiply_row(a, column, diagonal[i] + 1, start[i + 1], x)) * reciprocals[i];
}

void Relaxation::solve_transposed(const Integer diagonal[], const double y[], double x[]) const
{
    copy_scaled(n, omega * (2.0 - omega), y, x);
    for (Integer i = 0; i < n; ++i) {
        x[i] *= reciprocals[i];
        // x[i] is final only after its division by the diagonal, and the rows of U are spread as
        // columns of U'.
        subtract_row(a, column, diagonal[i] + 1, start[i + 1], omega * x[i], x);
    }
    for (Integer i = 0; i < n; ++i) x[i] *= a[diagonal[i] - 1];
    for (Integer i = n - 1; i >= 0; --i) {
        x[i] *= reciprocals[i];
        subtract_row(a, column, start[i], diagonal[i], omega * x[i], x);
    }
}

void Relaxation::solve_symmetric(const double y[], double x[]) const
{
    const auto diagonal = [&](Integer i) { return start[i + 1] - 1; };
    solve_lower(diagonal, y, x);
    // The upper triangle isn't listed, so the rows of L are used again as the columns of L', from
    // the last one up.
    for (Integer i = n - 1; i >= 0; --i) {
        x[i] *= reciprocals[i];
        subtract_row(a, column, start[i], diagonal(i), omega * x[i], x);
    }
}

}  // namespace xel::sparse
