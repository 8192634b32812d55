// f06ppc: A := alpha x x' + A for a symmetric matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06ppc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, double a[], Integer tda)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx).stride(7, tda, n);
    if (bad != 0) return f06aaz("f06ppc/dsyr", bad);

    xel::symmetric_rank_one_update<double>(xel::full_triangle(uplo, n, a, tda), alpha, {x, n, incx});
}
