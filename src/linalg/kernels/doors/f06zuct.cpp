// f06zuc: C := alpha A A' + beta C or C := alpha A' A + beta C for a complex symmetric C, row-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06zuc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
            Integer tda, Complex beta, Complex c[], Integer tdc)
{
    const bool plain = trans == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, uplo)
                            .require(2, trans == NoTranspose || trans == Transpose)
                            .sizes(3, n, k)
                            .stride(7, tda, plain ? k : n)

                            .stride(10, tdc, n);
    if (bad != 0) return f06aaz("f06zuc/zsyrk", bad);

    xel::rank_k_update<Complex>({uplo, !plain, false, n, k, alpha, beta, {c, tdc}}, {a, tda});
}
