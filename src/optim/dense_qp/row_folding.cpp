/*
 * Reduces a tall least squares problem to a triangular one by reflections, a block of rows at a
 * time. The matrix and its right-hand side travel together as rows of n + 1 elements. Each block
 * is copied out of h and b, and its columns are eliminated one by one against the triangle
 * gathered so far. The triangle overwrites h and b only after the last block, when all input has
 * been read.
 */
#include "optim/dense_qp/row_folding.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/reflections.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel::optim {
namespace {

// A block has about as many elements as the nearest cache holds.
constexpr std::ptrdiff_t elements_together = 3500, fewest_rows = 64, most_rows = 500;

// In four sums side by side, unless that loses digits.
ScaledSum sum_of_squares(std::ptrdiff_t n, const double x[])
{
    double sums[4] = {};
    std::ptrdiff_t i = 0;
    for (; i + 4 <= n; i += 4)
        for (int k = 0; k < 4; ++k) sums[k] += x[i + k] * x[i + k];
    for (; i < n; ++i) sums[0] += x[i] * x[i];
    const double sum = (sums[0] + sums[1]) + (sums[2] + sums[3]);
    // For x = (3, 4) the sum is 25 and the result {5, 1}. A sum that fails the test is dropped and
    // gathered anew in scaled form.
    if (is_safe(sum)) return {std::sqrt(sum), 1.0};
    ScaledSum squares;
    add_squares(n, x, squares);
    return squares;
}

}  // namespace

bool fold_rows(std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<double>& h, double b[])
{
    const std::ptrdiff_t columns = n + 1;
    // With n = 9, 3500 / 10 gives 350 rows. n = 3 would give 875 and is held to 500, on which the
    // size of u relies; n = 99 would give 35 and is raised to 64.
    const std::ptrdiff_t rows_together = std::clamp(elements_together / columns, fewest_rows, most_rows);
    double *triangle, *block;
    const WorkArrays memory(array(triangle, columns, columns), array(block, rows_together + 1, columns));
    if (!memory) return false;

    std::fill_n(triangle, columns * columns, 0.0);
    for (std::ptrdiff_t first = 0; first < m; first += rows_together) {
        const std::ptrdiff_t rows = std::min(rows_together, m - first);
        for (std::ptrdiff_t i = 0; i < rows; ++i) {
            double* const row = block + (i + 1) * columns;
            std::copy_n(&h(first + i, 0), n, row);
            row[n] = b[first + i];
        }
        // Column by column into the diagonal element; a row of the triangle stands above the block for that.
        for (std::ptrdiff_t j = 0; j < columns; ++j) {
            double* const row = triangle + j * columns;
            double u[most_rows + 1];
            for (std::ptrdiff_t i = 1; i <= rows; ++i) u[i] = block[i * columns + j];
            const FoundReflection<double> found = find_reflection(row[j], sum_of_squares(rows, u + 1), 0.0);
            if (found.scalar == 0.0) continue;
            u[0] = found.scalar;
            scale_vector(found, rows, u + 1);
            // Row 0 of the block is kept free for this, so that the reflection acts on one
            // contiguous matrix. Column j of the block keeps its old elements, as no later step
            // reads them.
            std::copy(row + j + 1, row + columns, block + j + 1);
            apply_reflector<double>(LeftSide, rows + 1, columns - j - 1, u, 1.0, {block + j + 1, columns});
            std::copy(block + j + 1, block + columns, row + j + 1);
        }
    }

    for (std::ptrdiff_t i = 0; i < n; ++i) std::copy_n(triangle + i * columns, n, &h(i, 0));
    // Element n is the triangle's last diagonal element; b has room for it because m > n.
    for (std::ptrdiff_t i = 0; i < columns; ++i) b[i] = triangle[i * columns + n];
    std::fill(b + columns, b + m, 0.0);
    return true;
}

}  // namespace xel::optim
