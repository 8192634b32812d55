// f06ypc: C := alpha A A' + beta C or C := alpha A' A + beta C for a symmetric C, row-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06ypc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, double alpha, const double a[],
            Integer tda, double beta, double c[], Integer tdc)
{
    const bool plain = trans == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, uplo)
                            .transpose(2, trans)
                            .sizes(3, n, k)
                            .stride(7, tda, plain ? k : n)

                            .stride(10, tdc, n);
    if (bad != 0) return f06aaz("f06ypc/dsyrk", bad);

    xel::rank_k_update<double>({uplo, !plain, false, n, k, alpha, beta, {c, tdc}}, {a, tda});
}
