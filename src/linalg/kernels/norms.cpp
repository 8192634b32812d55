/*
 * Reduces every norm to one of three passes over the stored region: a search for the largest
 * modulus, column sums, or a scaled sum of squares. norm_of picks the pass, and row sums are the
 * column sums of the transpose. Each pass handles implied ones and mirrored elements itself, by
 * taking the diagonal out of the region and accounting for it separately. The loops follow
 * whichever direction is contiguous in memory.
 */
#include "linalg/kernels/norms.hpp"

#include <algorithm>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// A triangle without its diagonal.
template <class T>
Measured<T> without_diagonal(Measured<T> matrix)
{
    // A region that starts at diagonal 0 counts as an upper triangle, and anything else as a lower
    // one.
    matrix.region = matrix.region.lowest == 0 ? above_diagonal : below_diagonal;
    return matrix;
}

template <class T>
double largest_element(const Measured<T>& matrix)
{
    // The order does not matter for a maximum, so the matrix is turned until its rows are
    // contiguous. The recursion ends only if one of the two strides is 1.
    if (matrix.a.across != 1) return largest_element(matrix.transposed());
    double result = 0.0;
    for (std::ptrdiff_t i = 0; i < matrix.rows; ++i) {
        const T* const row = &matrix.a(i, 0);
        const std::ptrdiff_t end = matrix.region.end(i, matrix.columns);
        for (std::ptrdiff_t j = matrix.region.first(i, matrix.columns); j < end; ++j)
            result = larger(result, modulus(row[j]));
    }
    return result;
}

// Adds the columns j, ..., j + count - 1, which are contiguous, to their sums. They go abreast through the rows that
// all of them have, since each sum has to wait for its last addition.
template <std::ptrdiff_t count, class T>
void add_contiguous_columns(const Measured<T>& matrix, std::ptrdiff_t j, double sums[])
{
    const Region region = matrix.region.transposed();
    const auto first = [&](std::ptrdiff_t c) { return region.first(j + c, matrix.rows); };
    const auto end = [&](std::ptrdiff_t c) { return region.end(j + c, matrix.rows); };
    const auto add = [&](std::ptrdiff_t c, std::ptrdiff_t from, std::ptrdiff_t to) {
        const T* const column = &matrix.a(0, j + c);
        for (std::ptrdiff_t i = from; i < to; ++i) sums[c] += modulus(column[i]);
    };
    // This relies on neither first nor end decreasing from one column to the next: the last column
    // starts latest and the first one ends earliest. In columns 0 to 7 of a lower triangle with 20
    // rows, rows 7 to 19 are common. If no row is common, std::max makes the middle range empty,
    // and the outer two still cover each column once.
    const std::ptrdiff_t common = first(count - 1), common_end = std::max(common, end(0));

    for (std::ptrdiff_t c = 0; c < count; ++c) add(c, first(c), std::min(common, end(c)));

    // A local copy cannot overlap the matrix elements, so the sums need not be stored and reloaded
    // after each addition.
    double sum[count];
    std::copy_n(sums, count, sum);
    for (std::ptrdiff_t i = common; i < common_end; ++i)
        for (std::ptrdiff_t c = 0; c < count; ++c) sum[c] += modulus(matrix.a(i, j + c));
    std::copy_n(sum, count, sums);

    for (std::ptrdiff_t c = 0; c < count; ++c) add(c, common_end, end(c));
}

// Adds the absolute values in the columns first, ..., end - 1 to their sums.
template <class T>
void add_columns(const Measured<T>& matrix, std::ptrdiff_t first, std::ptrdiff_t end, double sums[])
{
    if (matrix.a.across == 1) {
        for (std::ptrdiff_t i = 0; i < matrix.rows; ++i) {
            const T* const row = &matrix.a(i, 0);
            // The row is clipped to the strip, and sums[0] belongs to column first, not to column
            // 0.
            const std::ptrdiff_t row_end = std::min(end, matrix.region.end(i, matrix.columns));
            for (std::ptrdiff_t j = std::max(first, matrix.region.first(i, matrix.columns)); j < row_end; ++j)
                sums[j - first] += modulus(row[j]);
        }
    } else {
        constexpr std::ptrdiff_t abreast = 8;
        std::ptrdiff_t j = first;
        // Here the columns must be contiguous. With 21 columns, two groups of eight are followed
        // by five single ones.
        for (; j + abreast <= end; j += abreast) add_contiguous_columns<abreast>(matrix, j, sums + (j - first));
        for (; j < end; ++j) add_contiguous_columns<1>(matrix, j, sums + (j - first));
    }
}

template <class T>
double largest_column_sum(const Measured<T>& matrix)
{
    // A strip has as many columns as have their sums in the nearest memory.
    constexpr std::ptrdiff_t strip = 512;
    double sums[strip];
    double result = 0.0;
    for (std::ptrdiff_t first = 0; first < matrix.columns; first += strip) {
        const std::ptrdiff_t end = std::min(first + strip, matrix.columns);
        std::fill_n(sums, end - first, 0.0);
        if (matrix.structure == Structure::symmetric) {
            // A column of the whole matrix, from the top: what is not in the stored column is in the row.
            const bool upper = matrix.region.lowest == 0;
            // Only in_rows keeps the diagonal, so it is added once. For an upper triangle with
            // rows (1, 2, 3), (4, 5) and (6), column 1 takes 2 from its stored column, then 4 and
            // 5 from row 1, which gives 11.
            const Measured<T> in_columns = without_diagonal(matrix), in_rows = matrix.transposed();
            add_columns(upper ? in_columns : in_rows, first, end, sums);
            add_columns(upper ? in_rows : in_columns, first, end, sums);
        } else if (matrix.structure == Structure::unit_diagonal) {
            // Only columns that reach the diagonal start at 1. With 600 rows and 1300 columns, the
            // strip from column 512 gets 600 - 512 = 88 ones and the strip from 1024 none.
            std::fill_n(sums, std::clamp<std::ptrdiff_t>(matrix.rows - first, 0, end - first), 1.0);
            add_columns(without_diagonal(matrix), first, end, sums);
        } else {
            add_columns(matrix, first, end, sums);
        }
        for (std::ptrdiff_t j = 0; j < end - first; ++j) result = larger(result, sums[j]);
    }
    return result;
}

}  // namespace

template <class T>
ScaledSum sum_of_squares(const Measured<T>& matrix)
{
    ScaledSum sum;
    const auto add_all = [&](const Measured<T>& part) {
        const Region region = part.region.transposed();
        for (std::ptrdiff_t j = 0; j < part.columns; ++j) {
            const std::ptrdiff_t first = region.first(j, part.rows);
            add_squares(region.end(j, part.rows) - first, column(part.a, first, j), sum);
        }
    };
    const std::ptrdiff_t diagonal = std::min(matrix.rows, matrix.columns);
    switch (matrix.structure) {
        case Structure::general:
            add_all(matrix);
            break;
        case Structure::unit_diagonal:
            // A ScaledSum stands for scale * scale * sumsq, so this is the sum of the unread ones.
            sum = {1.0, static_cast<double>(diagonal)};
            add_all(without_diagonal(matrix));
            break;
        case Structure::symmetric:
            add_all(without_diagonal(matrix));
            // Doubling has to come before the diagonal is added, as only the other elements have a
            // mirror image. For rows (1, 2) and (2, 3), 4 becomes 8, and 1 + 9 brings it to 18.
            sum.sumsq *= 2.0;
            add_squares(diagonal, {matrix.a.first, matrix.a.down + matrix.a.across}, sum);
            break;
    }
    return sum;
}

template <class T>
double norm_of(NormOption norm, const Measured<T>& matrix)
{
    // Without this test an empty unit triangle would have 1 as its largest element.
    if (matrix.rows < 1 || matrix.columns < 1) return 0.0;
    switch (norm) {
        case MaxAbsValue:
            return matrix.structure == Structure::unit_diagonal ? larger(1.0, largest_element(without_diagonal(matrix)))
                                                                : largest_element(matrix);
        case OneNorm:
            return largest_column_sum(matrix);
        case InfinityNorm:
            return largest_column_sum(matrix.transposed());
        case FrobeniusNorm: {
            const ScaledSum sum = sum_of_squares(matrix);
            // The root is taken before scaling because the full square may overflow where the norm
            // does not: scale 1e200 and sumsq 4 give 2e200.
            return sum.scale * std::sqrt(sum.sumsq);
        }
        default:
            return largest_double;
    }
}

template ScaledSum sum_of_squares(const Measured<double>&);
template ScaledSum sum_of_squares(const Measured<Complex>&);
template double norm_of(NormOption, const Measured<double>&);
template double norm_of(NormOption, const Measured<Complex>&);

}  // namespace xel
