// f06zrc: C := alpha A B^H + conj(alpha) B A^H + beta C, or the same of A^H and B^H for a Hermitian C, row-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06zrc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
            Integer tda, const Complex b[], Integer tdb, double beta, Complex c[], Integer tdc)
{
    const bool plain = trans == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, uplo)
                            .require(2, trans == NoTranspose || trans == ConjugateTranspose)
                            .sizes(3, n, k)
                            .stride(7, tda, plain ? k : n)
                            .stride(9, tdb, plain ? k : n)
                            .stride(12, tdc, n);
    if (bad != 0) return f06aaz("f06zrc/zher2k", bad);

    xel::rank_2k_update<Complex>({uplo, !plain, true, n, k, alpha, {beta, 0.0}, {c, tdc}}, {a, tda}, {b, tdb});
}
