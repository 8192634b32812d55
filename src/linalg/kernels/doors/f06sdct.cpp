// f06sdc: y := alpha A x + beta y for a Hermitian band matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06sdc(TriangleOption uplo, Integer n, Integer k, Complex alpha, const Complex a[], Integer tda, const Complex x[],
            Integer incx, Complex beta, Complex y[], Integer incy)
{
    const Integer bad =
        xel::Check().triangle(1, uplo).sizes(2, n, k).stride(6, tda, std::int64_t{k} + 1).step(8, incx).step(11, incy);
    if (bad != 0) return f06aaz("f06sdc/zhbmv", bad);

    xel::symmetric_product<Complex>(xel::band_triangle(uplo, n, k, a, tda), alpha, {x, n, incx}, beta, {y, n, incy});
}
