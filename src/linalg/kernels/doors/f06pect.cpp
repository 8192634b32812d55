// f06pec: y := alpha A x + beta y for a symmetric matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pec(TriangleOption uplo, Integer n, double alpha, const double ap[], const double x[], Integer incx,
            double beta, double y[], Integer incy)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(6, incx).step(9, incy);
    if (bad != 0) return f06aaz("f06pec/dspmv", bad);

    xel::symmetric_product<double>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx}, beta, {y, n, incy});
}
