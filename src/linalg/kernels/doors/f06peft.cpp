// f06pef: y := alpha A x + beta y for a symmetric matrix packed by columns.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pef(TriangleOption uplo, Integer n, double alpha, const double ap[], const double x[], Integer incx,
            double beta, double y[], Integer incy)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(6, incx).step(9, incy);
    if (bad != 0) return f06aaz("f06pef/dspmv", bad);

    xel::symmetric_product<double>(xel::packed_triangle(xel::other_triangle(uplo), n, ap), alpha, {x, n, incx}, beta,
                                   {y, n, incy});
}
