// f06pqc: A := alpha x x' + A for a symmetric matrix packed by rows.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pqc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, double ap[])
{
    const Integer bad = xel::Check().triangle(1, uplo).sizes(2, n).step(5, incx);
    if (bad != 0) return f06aaz("f06pqc/dspr", bad);

    xel::symmetric_rank_one_update<double>(xel::packed_triangle(uplo, n, ap), alpha, {x, n, incx});
}
