// f06sqc: A := alpha x x' + A for a Hermitian matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06sqc(TriangleOption uplo, Integer n, double alpha, const Complex x[], Integer incx, Complex ap[])
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx);
    if (bad != 0) return f06aaz("f06sqc/zhpr", bad);

    xel::symmetric_rank_one_update<Complex>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx});
}
