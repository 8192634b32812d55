// f06src: A := alpha x y' + conj(alpha) y x' + A for a Hermitian matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06src(TriangleOption uplo, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
            Integer incy, Complex a[], Integer tda)
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx).step(7, incy).stride(9, tda, n);
    if (bad != 0) return f06aaz("f06src/zher2", bad);

    xel::symmetric_rank_two_update<Complex>(xel::full_triangle(uplo, n, a, tda), alpha, {x, n, incx}, {y, n, incy});
}
