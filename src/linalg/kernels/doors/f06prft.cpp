// f06prf: A := alpha (x y' + y x') + A for a symmetric matrix, row-major, column by column.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06prf(const char* uplo, Integer n, double alpha, const double x[], Integer incx, const double y[], Integer incy,
            double a[], Integer tda)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).step(5, incx).step(7, incy).stride(9, tda, n);
    if (bad != 0) return f06aaz("F06PRF/DSYR2 ", bad);

    xel::symmetric_rank_two_update<double>(xel::columns_of_triangle(triangle, n, a, tda), alpha, {x, n, incx},
                                           {y, n, incy});
}
