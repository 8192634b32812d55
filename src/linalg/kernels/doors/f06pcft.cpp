// f06pcf: y := alpha A x + beta y for a symmetric matrix, row-major, column by column.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pcf(const char* uplo, Integer n, double alpha, const double a[], Integer tda, const double x[], Integer incx,
            double beta, double y[], Integer incy)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(5, tda, n).step(7, incx).step(10, incy);
    if (bad != 0) return f06aaz("F06PCF/DSYMV ", bad);

    xel::symmetric_product<double>(xel::columns_of_triangle(triangle, n, a, tda), alpha, {x, n, incx}, beta,
                                   {y, n, incy});
}
