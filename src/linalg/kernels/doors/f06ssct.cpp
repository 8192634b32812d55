// f06ssc: A := alpha x y' + conj(alpha) y x' + A for a Hermitian matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06ssc(TriangleOption uplo, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
            Integer incy, Complex ap[])
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx).step(7, incy);
    if (bad != 0) return f06aaz("f06ssc/zhpr2", bad);

    xel::symmetric_rank_two_update<Complex>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx}, {y, n, incy});
}
