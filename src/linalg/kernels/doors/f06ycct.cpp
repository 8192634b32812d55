// f06ycc: C := alpha A B + beta C or C := alpha B A + beta C for a symmetric A, row-major.
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06ycc(SideOption side, TriangleOption uplo, Integer m, Integer n, double alpha, const double a[], Integer tda,
            const double b[], Integer tdb, double beta, double c[], Integer tdc)
{
    const Integer bad = xel::Check()
                            .side(1, side)
                            .triangle(2, uplo)
                            .sizes(3, m, n)
                            .stride(7, tda, side == LeftSide ? m : n)
                            .stride(9, tdb, n)
                            .stride(12, tdc, n);
    if (bad != 0) return f06aaz("f06ycc/dsymm", bad);

    xel::symmetric_matrix_product<double>(side, m, n, alpha, {{a, tda}, uplo}, {b, tdb}, beta, {c, tdc});
}
