// f06zcc: C := alpha A B + beta C or C := alpha B A + beta C for a Hermitian A, row-major.
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06zcc(SideOption side, TriangleOption uplo, Integer m, Integer n, Complex alpha, const Complex a[], Integer tda,
            const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc)
{
    const Integer bad = xel::Check()
                            .side(1, side)
                            .triangle(2, uplo)
                            .sizes(3, m, n)
                            .stride(7, tda, side == LeftSide ? m : n)
                            .stride(9, tdb, n)
                            .stride(12, tdc, n);
    if (bad != 0) return f06aaz("f06zcc/zhemm", bad);

    xel::symmetric_matrix_product<Complex>(side, m, n, alpha, {{a, tda}, uplo, true}, {b, tdb}, beta, {c, tdc});
}
