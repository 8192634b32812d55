// f06pcc: y := alpha A x + beta y for a symmetric matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pcc(TriangleOption uplo, Integer n, double alpha, const double a[], Integer tda, const double x[], Integer incx,
            double beta, double y[], Integer incy)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).stride(5, tda, n).step(7, incx).step(10, incy);
    if (bad != 0) return f06aaz("f06pcc/dsymv", bad);

    xel::symmetric_product<double>(xel::full_triangle(uplo, n, a, tda), alpha, {x, n, incx}, beta, {y, n, incy});
}
