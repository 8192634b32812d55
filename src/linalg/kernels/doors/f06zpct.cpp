// f06zpc: C := alpha A A^H + beta C or C := alpha A^H A + beta C for a Hermitian C, row-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06zpc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, double alpha, const Complex a[],
            Integer tda, double beta, Complex c[], Integer tdc)
{
    const bool plain = trans == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, uplo)
                            .require(2, trans == NoTranspose || trans == ConjugateTranspose)
                            .sizes(3, n, k)
                            .stride(7, tda, plain ? k : n)

                            .stride(10, tdc, n);
    if (bad != 0) return f06aaz("f06zpc/zherk", bad);

    xel::rank_k_update<Complex>({uplo, !plain, true, n, k, {alpha, 0.0}, {beta, 0.0}, {c, tdc}}, {a, tda});
}
