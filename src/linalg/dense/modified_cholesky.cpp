// Method of Gill and Murray (1974): Newton-type methods for unconstrained and linearly constrained optimization.
#include "linalg/dense/modified_cholesky.hpp"

#include <algorithm>
#include <cmath>

#include "frame/simd.hpp"
#include "linalg/kernels/four_rows.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// Row i holds the i elements beneath the diagonal and follows 0 + 1 + ... + (i - 1) others: row 3
// starts at 3. With i = n this is the length of l.
static std::ptrdiff_t row_start(std::ptrdiff_t i) { return i * (i - 1) / 2; }
static constexpr Integer worth_wide_vectors = 24;

Integer factorise_modified(Integer n, double& tolerance, double l[], double d[])
{
    const double beside = extremes(row_start(n), l).largest, diagonal = extremes(n, d).largest;
    const double beta2 = std::max({diagonal, beside / n, tolerance});
    const double bound = std::max(tolerance, tolerance * std::max(diagonal, beside));

    Integer raised_row = 0;
    double most_raised = 0.0;
    for (Integer j = 0; j < n; ++j) {
        // The rows still to come hold L D, not L.
        double* const row = l + row_start(j);
        double pivot = d[j];
        for (Integer m = 0; m < j; ++m) {
            const double product = row[m];
            // product is an element of L D and row[m] becomes that of L; multiplied, they are what
            // column m takes from the pivot.
            row[m] = product / d[m];
            pivot -= product * row[m];
        }
        // Negated so that a NaN gets in as well. With a bound of 0.01 a pivot of -3 becomes 3, a
        // difference of 6.
        if (!(pivot >= bound)) {
            const double raised = std::max(std::fabs(pivot), bound), difference = raised - pivot;
            pivot = raised;
            if (!(difference < most_raised)) {
                most_raised = difference;
                raised_row = j + 1;
            }
        }
        double largest = 0.0;
        for (Integer i = j + 1; i < n; ++i) {
            double* const later = l + row_start(i);
            // Row j is L by now and the first j places of the later row are still L D, so the dot
            // product needs no separate D. The result is again an element of L D.
            later[j] -= dot(j, row, later);
            largest = std::max(largest, std::fabs(later[j]));
        }
        const double square = largest * largest;
        // With largest = 6 and beta2 = 4 the element becomes at least 9, and 6 * 6 / 9 = 4: the
        // square of an element of L times its D stays within beta2, but for rounding. Where the
        // square overflows, the division comes first.
        d[j] = std::max(pivot, std::isfinite(square) ? square * (1.0 / beta2) : largest * (largest / beta2));
    }
    tolerance = bound;
    return raised_row;
}

// x := the solution of L'x = x, four rows of L at a time.
static void solve_upper_abreast(std::ptrdiff_t n, const double l[], double x[])
{
    std::ptrdiff_t i = n;
    for (; i >= 4; i -= 4) {
        const double *const a = l + row_start(i - 1), *const b = l + row_start(i - 2), *const c = l + row_start(i - 3),
                            *const d = l + row_start(i - 4);
        // x[i - 1] is final here, since the rows after it have been subtracted already.
        const double x_a = x[i - 1], x_b = x[i - 2] -= x_a * a[i - 2];
        const double x_c = x[i - 3] = x[i - 3] - x_a * a[i - 3] - x_b * b[i - 3];
        const double x_d = x[i - 4] = x[i - 4] - x_a * a[i - 4] - x_b * b[i - 4] - x_c * c[i - 4];
        for (std::ptrdiff_t j = 0; j < i - 4; ++j) x[j] = x[j] - x_a * a[j] - x_b * b[j] - x_c * c[j] - x_d * d[j];
    }
    for (; i > 0; --i) axpy(i - 1, -x[i - 1], l + row_start(i - 1), x);
}

// x := the solution of L x = b, four rows of L at a time. Each sum is that of the plain loop.
static void solve_lower_abreast(std::ptrdiff_t n, const double l[], const double b[], double x[])
{
    using Pack = FourRows::Pack;
    constexpr int lanes = FourRows::lanes;
    std::ptrdiff_t i = 0;
    for (; i + lanes <= n; i += lanes) {
        Pack sums{};
        // i is a multiple of lanes, so the blocks end exactly at column i. Once transposed,
        // columns[c] holds column j + c, and lane r of sums gathers row i + r.
        for (std::ptrdiff_t j = 0; j < i; j += lanes) {
            Pack columns[lanes];
            for (int r = 0; r < lanes; ++r)
                columns[r] = *reinterpret_cast<const FourRows::InMemory*>(l + row_start(i + r) + j);
            FourRows::transpose(columns);
            for (int c = 0; c < lanes; ++c) sums += columns[c] * x[j + c];
        }
        for (int r = 0; r < lanes; ++r) {
            double sum = sums[r];
            // Row i + r also depends on the r unknowns just before it, so these must be found in
            // turn.
            for (std::ptrdiff_t j = i; j < i + r; ++j) sum += l[row_start(i + r) + j] * x[j];
            x[i + r] = b[i + r] - sum;
        }
    }
    for (; i < n; ++i) x[i] = b[i] - dot(i, l + row_start(i), x);
}

void solve_lower(Integer n, const double l[], const double b[], double x[])
{
    const auto plain = [&] {
        for (std::ptrdiff_t i = 0; i < n; ++i) x[i] = b[i] - dot(i, l + row_start(i), x);
    };
    with_wide_vectors(
        n >= worth_wide_vectors, [&] { solve_lower_abreast(n, l, b, x); }, plain);
}

void solve_upper(Integer n, const double l[], double x[])
{
    with_wide_vectors(n >= worth_wide_vectors, [&] { solve_upper_abreast(n, l, x); });
}

void solve_modified(Integer n, const double l[], const double d[], const double b[], double x[])
{
    // b[i] is read before x[i] is written, which lets x be b.
    solve_lower(n, l, b, x);
    for (Integer i = 0; i < n; ++i) x[i] /= d[i];
    solve_upper(n, l, x);
}

}  // namespace xel
