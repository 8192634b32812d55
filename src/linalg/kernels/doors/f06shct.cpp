// f06shc: x := op(A) x for a triangular matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06shc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex ap[], Complex x[],
            Integer incx)
{
    const Integer bad = xel::Check().triangular(1, uplo, trans, diag).sizes(4, n).step(7, incx);
    if (bad != 0) return f06aaz("f06shc/ztpmv", bad);

    xel::triangular_product<Complex>(trans, diag, xel::packed_triangle(uplo, n, ap), {x, n, incx});
}
