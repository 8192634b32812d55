// f06zwc: C := alpha A B' + alpha B A' + beta C or C := alpha A' B + alpha B' A + beta C for a complex symmetric C,
// row-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06zwc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
            Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc)
{
    const bool plain = trans == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, uplo)
                            .require(2, trans == NoTranspose || trans == Transpose)
                            .sizes(3, n, k)
                            .stride(7, tda, plain ? k : n)
                            .stride(9, tdb, plain ? k : n)
                            .stride(12, tdc, n);
    if (bad != 0) return f06aaz("f06zwc/zsyr2k", bad);

    xel::rank_2k_update<Complex>({uplo, !plain, false, n, k, alpha, beta, {c, tdc}}, {a, tda}, {b, tdb});
}
