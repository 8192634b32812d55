// f06pgc: x := op(A) x for a triangular band matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments, then overwrites x with the product.
void f06pgc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k, const double a[],
            Integer tda, double x[], Integer incx)
{
    // A row holds the diagonal and k elements beside it, hence the k + 1; the sum is formed in 64
    // bits so that the largest 32-bit k can't overflow it.
    const Integer bad =
        xel::Check().triangular(1, uplo, trans, diag).sizes(4, n, k).stride(7, tda, std::int64_t{k} + 1).step(9, incx);
    if (bad != 0) return f06aaz("f06pgc/dtbmv", bad);

    xel::triangular_product<double>(trans, diag, xel::band_triangle(uplo, n, k, a, tda), {x, n, incx});
}
