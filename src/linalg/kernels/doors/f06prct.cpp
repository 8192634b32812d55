// f06prc: A := alpha (x y' + y x') + A for a symmetric matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06prc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
            Integer incy, double a[], Integer tda)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx).step(7, incy).stride(9, tda, n);
    if (bad != 0) return f06aaz("f06prc/dsyr2", bad);

    xel::symmetric_rank_two_update<double>(xel::full_triangle(uplo, n, a, tda), alpha, {x, n, incx}, {y, n, incy});
}
