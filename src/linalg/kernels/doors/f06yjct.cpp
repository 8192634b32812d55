// f06yjc: solves op(A) X = alpha B or X op(A) = alpha B for a triangular A, row-major.
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06yjc(SideOption side, TriangleOption uplo, TransposeOption transa, DiagonalOption diag, Integer m, Integer n,
            double alpha, const double a[], Integer tda, double b[], Integer tdb)
{
    const Integer bad = xel::Check()
                            .side(1, side)
                            .triangular(2, uplo, transa, diag)
                            .sizes(5, m, n)
                            .stride(9, tda, side == LeftSide ? m : n)
                            .stride(11, tdb, n);
    if (bad != 0) return f06aaz("f06yjc/dtrsm", bad);

    xel::triangular_matrix_solve<double>(side, {{a, tda}, uplo, transa, diag}, m, n, alpha, {b, tdb});
}
