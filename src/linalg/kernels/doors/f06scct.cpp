// f06scc: y := alpha A x + beta y for a Hermitian matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06scc(TriangleOption uplo, Integer n, Complex alpha, const Complex a[], Integer tda, const Complex x[],
            Integer incx, Complex beta, Complex y[], Integer incy)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).stride(5, tda, n).step(7, incx).step(10, incy);
    if (bad != 0) return f06aaz("f06scc/zhemv", bad);

    xel::symmetric_product<Complex>(xel::full_triangle(uplo, n, a, tda), alpha, {x, n, incx}, beta, {y, n, incy});
}
