/*
 * Back substitution that stops before an unsafe quotient, and the norm of an inverse built up from
 * blocks of its transpose. They share no state: the norm relies on a test for infinities and NaNs
 * after each block instead of guarding each quotient.
 */
#include "linalg/dense/guarded_arithmetic.hpp"

#include <algorithm>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

std::ptrdiff_t solve_guarded(std::ptrdiff_t n, const MatrixView<const double>& r, const double* b, double* x)
{
    std::copy_n(b, n, x);
    const bool by_rows = r.across == 1;
    for (std::ptrdiff_t k = n - 1; k >= 0; --k) {
        // With adjacent row elements, row k gathers the unknowns already found; otherwise each new
        // unknown is taken out of the rows above it, so that both ways run along contiguous
        // memory.
        if (by_rows) x[k] -= dot(n - k - 1, {&r(k, k) + 1}, x + k + 1);
        if (is_unsafe_quotient(x[k], r(k, k))) return k + 1;
        x[k] /= r(k, k);
        if (!by_rows) axpy(k, -x[k], column(r, 0, k), x);
    }
    return 0;
}

double norm_of_inverse(std::ptrdiff_t n, const MatrixView<const double>& r, double* work)
{
    for (std::ptrdiff_t k = 0; k < n; ++k)
        if (r(k, k) == 0.0) return out_of_range;

    // So many columns of the transposed inverse are found at a time, where there is memory for more than one.
    constexpr std::ptrdiff_t together = 32;
    // Without this memory the loop goes on with one column at a time in work, so a failed
    // allocation costs speed and not the result.
    const Workspace<double> block(n < 8 ? 0 : n, together);
    const bool has_room = n >= 8 && block;
    const std::ptrdiff_t width = has_room ? together : 1;
    double* const x = has_room ? block : work;

    ScaledSum squares;
    for (std::ptrdiff_t first = 0; first < n; first += width) {
        // Columns of the transposed inverse from first on are zero above row first, so only the
        // trailing system is solved: n = 40 gives blocks of 40 by 32 and then 8 by 8.
        const std::ptrdiff_t order = n - first, columns = std::min(width, order), size = order * columns;
        std::fill_n(x, size, 0.0);
        for (std::ptrdiff_t j = 0; j < columns; ++j) x[j * columns + j] = 1.0;
        triangular_matrix_solve<double>(LeftSide, {r.from(first, first), UpperTriangle, Transpose, NotUnitTriangular},
                                        static_cast<Integer>(order), static_cast<Integer>(columns), 1.0, {x, columns});
        // Overflow makes infinities, and NaNs from those; other NaNs are R's own.
        if (!(extremes(size, x).largest <= out_of_range)) {
            const double norm = norm_of_triangle(n, r);
            return std::isnan(norm) ? norm : out_of_range;
        }
        add_squares(size, x, squares);
    }
    return guarded_norm(squares);
}

}  // namespace xel
