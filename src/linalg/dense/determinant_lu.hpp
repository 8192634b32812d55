// P A = L U of a square matrix together with its determinant.
#pragma once

#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/factor/determinant.hpp"
#include "linalg/factor/lu.hpp"
#include "linalg/kernels/product_sums.hpp"

namespace xel {

template <class T>
void factorise_with_determinant(const Report& report, Integer n, T a[], Integer tda, Integer pivot[], T* det_mant,
                                Integer* det_exp)
{
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    const Workspace<typename RowSizes<T>::Row> rows(n);
    if (!rows) return report.out_of_memory();

    RowSizes<T> sizes(rows);
    const MatrixView<T> matrix{a, tda};
    std::fill_n(pivot, n, 0);
    *det_mant = T{};
    *det_exp = 0;
    if (sizes.measure(n, n, matrix) != 0) return report.error<XE_SINGULAR>();
    const Integer failed = factorise_lu(n, n, matrix, sizes, pivot);

    ScaledDeterminant<T> determinant{one<T>};
    // A step without a pivot counts in the determinant as well, with the exchange that it asked for.
    if (failed != 0) exchange_rows<T, Integer>(failed - 1, failed, pivot, n, matrix);
    for (Integer k = 0; k < (failed == 0 ? n : failed); ++k) {
        if (pivot[k] != k + 1) determinant.mantissa = -determinant.mantissa;
        determinant.multiply(matrix(k, k));
    }
    *det_mant = determinant.mantissa;
    *det_exp = determinant.exponent;
    if (failed != 0) return report.error<XE_SINGULAR>();
    report.success();
}

}  // namespace xel
