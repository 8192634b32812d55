/*
 * Multiplies by a symmetric matrix H, stored as the upper triangle of its leading block or as a
 * factor R with H = R'R, or has the caller's function do so. HessianProduct::call chooses between
 * these ways, counts the call and passes on a request to stop. The methods of StoredHessian work
 * straight from the array and never form R'R as a whole.
 */
#include "optim/dense_qp/hessian_product.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

void StoredHessian::multiply(const double x[], double hx[]) const
{
    const Triangle<const double> triangle = full_triangle(UpperTriangle, rows, h, tdh);
    if (!is_factored) {
        symmetric_product<double>(triangle, 1.0, x, 0.0, hx);
        std::fill(hx + rows, hx + n, 0.0);
        return;
    }
    if (rows == 0) {
        std::fill_n(hx, n, 0.0);
        return;
    }
    const Rectangle<const double> beside = full_matrix(rows, n - rows, h + rows, tdh);
    std::copy_n(x, rows, hx);
    triangular_product<double>(NoTranspose, NotUnitTriangular, triangle, hx);
    if (n == rows) return triangular_product<double>(Transpose, NotUnitTriangular, triangle, hx);
    general_product<double>(NoTranspose, beside, 1.0, x + rows, 1.0, hx);
    // Reads R x from the first rows of hx, so it must come before the last product overwrites
    // them. For R = (2 1) and x = (1, 1), hx[0] is 2, then 3; hx[1] becomes 3, and hx[0] ends as
    // 6.
    general_product<double>(Transpose, beside, 1.0, hx, 0.0, hx + rows);
    triangular_product<double>(Transpose, NotUnitTriangular, triangle, hx);
}

void StoredHessian::column(std::ptrdiff_t j, double hx[]) const
{
    const std::ptrdiff_t last = std::min<std::ptrdiff_t>(j + 1, rows);
    std::fill_n(hx, n, 0.0);
    if (!is_factored) {
        if (j >= rows) return;
        for (std::ptrdiff_t i = 0; i < last; ++i) hx[i] = h[i * tdh + j];
        // Below the diagonal, column j of H is row j of the stored upper triangle.
        std::copy(h + j * tdh + last, h + j * tdh + rows, hx + last);
        return;
    }
    // R' times column j of R, which has that many elements.
    for (std::ptrdiff_t i = 0; i < last; ++i) {
        const double* const row = h + i * tdh;
        for (std::ptrdiff_t k = i; k < n; ++k) hx[k] += row[j] * row[k];
    }
}

double StoredHessian::diagonal(std::ptrdiff_t j) const
{
    if (!is_factored) return j < rows ? h[j * tdh + j] : 0.0;
    const Strided<const double> column{h + j, tdh};
    return dot(std::min<std::ptrdiff_t>(j + 1, rows), column, column);
}

double StoredHessian::size_of_solution(const double slopes[], const double x[]) const
{
    // x keeps rounding errors of the start, and where there is nothing to explain, slopes are nothing but such errors.
    constexpr double least_part = 1e-6;
    const double least = least_part * largest_size(n, x);
    double size = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double curvature = std::fabs(diagonal(j)), slope = slopes != nullptr ? std::fabs(slopes[j]) : 0.0;
        // Alone, a variable with slope 6 and curvature 2 has its minimum at a distance of 3 from
        // 0. One without curvature has no such point and is passed over.
        if (curvature > 0.0) size = std::max({size, slope / curvature, least});
    }
    return size;
}

bool HessianProduct::call(std::ptrdiff_t number, const double x[], double hx[]) const
{
    comm->flag = 0;
    ++comm->nfun;
    if (function != nullptr) {
        // The caller's function may know H as nonzero elements alone.
        std::fill_n(hx, stored.n, 0.0);
        function(stored.n, static_cast<Integer>(number), stored.h, stored.tdh, x, hx, comm);
    } else if (number > 0) {
        // Columns are numbered from 1 here, as 0 stands for the product with a general x.
        stored.column(number - 1, hx);
    } else {
        stored.multiply(x, hx);
    }
    comm->first = FALSE;
    return comm->flag >= 0;
}

}  // namespace xel::optim
