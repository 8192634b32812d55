// f06psc: A := alpha (x y' + y x') + A for a symmetric matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06psc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
            Integer incy, double ap[])
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx).step(7, incy);
    if (bad != 0) return f06aaz("f06psc/dspr2", bad);

    xel::symmetric_rank_two_update<double>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx}, {y, n, incy});
}
