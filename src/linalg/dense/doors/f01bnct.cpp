// f01bnc: Cholesky factorisation of a Hermitian positive-definite matrix.
#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "xel/f01.h"

void f01bnc(Integer n, Complex a[], Integer tda, double p[], XelError* fail)
{
    const xel::Report report("f01bnc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    const xel::MatrixView<Complex> transposed{a, 1, tda};
    Integer row = 0;
    while (row < n && transposed(row, row).im == 0.0) ++row;
    // The rows before the first illegal one are complete, and may have a fault of their own.
    if (xel::factorise_columns_beside(row, n, transposed, p) != 0) return report.error<XE_NOT_POS_DEF>();
    if (row < n) return report.error<XE_DIAG_IMAG_NON_ZERO>(xel::Text("a[%ld][%ld]", row, row));
    report.success();
}
