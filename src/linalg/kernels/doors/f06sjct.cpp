// f06sjc: solves op(A) z = x into x for a triangular matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06sjc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex a[], Integer tda,
            Complex x[], Integer incx)
{
    const Integer bad = xel::Check().triangular(1, uplo, trans, diag).sizes(4, n).stride(6, tda, n).step(8, incx);
    if (bad != 0) return f06aaz("f06sjc/ztrsv", bad);

    xel::triangular_solve<Complex>(trans, diag, xel::full_triangle(uplo, n, a, tda), {x, n, incx});
}
