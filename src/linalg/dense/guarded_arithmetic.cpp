#include "linalg/dense/guarded_arithmetic.hpp"

#include <algorithm>

#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

std::ptrdiff_t solve_guarded(std::ptrdiff_t n, const MatrixView<const double>& r, const double* b, double* x)
{
    std::copy_n(b, n, x);
    const bool by_rows = r.across == 1;
    for (std::ptrdiff_t k = n - 1; k >= 0; --k) {
        if (by_rows) x[k] -= dot(n - k - 1, {&r(k, k) + 1}, x + k + 1);
        if (is_unsafe_quotient(x[k], r(k, k))) return k + 1;
        x[k] /= r(k, k);
        if (!by_rows) axpy(k, -x[k], {&r(0, k), r.down}, x);
    }
    return 0;
}

double norm_of_inverse(std::ptrdiff_t n, const MatrixView<const double>& r, double* work)
{
    for (std::ptrdiff_t k = 0; k < n; ++k)
        if (r(k, k) == 0.0) return out_of_range;

    const bool by_rows = r.across == 1;
    ScaledSum squares;
    for (std::ptrdiff_t k = 1; k <= n; ++k) {
        std::fill_n(work, k - 1, 0.0);
        work[k - 1] = 1.0;
        const Triangle<const double> leading{r.first, r.down + r.across, 0, 1, k, k, by_rows};
        triangular_solve<double>(by_rows ? NoTranspose : Transpose, NotUnitTriangular, leading, work);
        // Overflow makes infinities, and NaNs from those; other NaNs are R's own.
        if (!(extremes(k, work).largest <= out_of_range)) {
            const double norm = norm_of_triangle(n, r);
            return std::isnan(norm) ? norm : out_of_range;
        }
        add_squares(k, work, squares);
    }
    return guarded_norm(squares);
}

}  // namespace xel
