// f06sec: y := alpha A x + beta y for a Hermitian matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06sec(TriangleOption uplo, Integer n, Complex alpha, const Complex ap[], const Complex x[], Integer incx,
            Complex beta, Complex y[], Integer incy)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(6, incx).step(9, incy);
    if (bad != 0) return f06aaz("f06sec/zhpmv", bad);

    xel::symmetric_product<Complex>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx}, beta, {y, n, incy});
}
