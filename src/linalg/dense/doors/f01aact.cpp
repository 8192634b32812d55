// f01aac: the inverse of a real general matrix.
#include <cmath>
#include <cstddef>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/singularity.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/lu.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "xel/f01.h"

namespace {

// With P A = L U, X := U^-1 L^-1 P.
void invert_product(Integer n, const double a[], Integer tda, const Integer pivot[], double x[], Integer tdx)
{
    const xel::MatrixView<double> inverse{x, tdx};
    xel::fill_region(xel::lower_triangle, n, n, 0.0, 1.0, x, tdx);
    xel::copy_region(xel::above_diagonal, n, n, a, tda, x, tdx);
    xel::invert_lower_triangle(n, inverse.transposed(), UnitTriangular);
    xel::triangular_matrix_solve<double>(RightSide, {{a, tda}, LowerTriangle, NoTranspose, NotUnitTriangular}, n, n,
                                         1.0, inverse);
    xel::exchange_rows<double, Integer>(0, n, pivot, n, inverse.transposed(), BackwardSequence);
}

// The inverse of a tiny matrix may be out of range.
bool is_finite(Integer n, const double x[], Integer tdx)
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j)
            if (!std::isfinite(x[i * tdx + j])) return false;
    return true;
}

}  // namespace

void f01aac(double a[], Integer tda, Integer n, double x[], Integer tdx, XelError* fail)
{
    const xel::Report report("f01aac", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdx", tdx, "n", n)) return;

    const xel::Workspace<Integer> pivot(n);
    const xel::Workspace<double> row_sizes(n);
    if (!pivot || !row_sizes) return report.out_of_memory();

    xel::RowSizes<double> sizes(row_sizes);
    const xel::MatrixView<double> matrix{a, tda};
    if (sizes.measure(n, n, matrix) != 0 || xel::factorise_lu<double, Integer>(n, n, matrix, sizes, pivot) != 0)
        return report.error<XE_SINGULAR>();
    const Integer judgement = xel::judge_factors<double>(n, matrix);
    if (judgement != XE_NOERROR) return report.error(judgement);

    invert_product(n, a, tda, pivot, x, tdx);
    if (!is_finite(n, x, tdx)) return report.error<XE_SINGULAR>();
    report.success();
}
