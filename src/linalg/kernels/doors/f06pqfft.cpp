// f06pqf_f: A := alpha x x' + A for a symmetric matrix packed by columns.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06pqf_f(const char* uplo, Integer n, double alpha, const double x[], Integer incx, double ap[], Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).step(5, incx);
    if (bad != 0) return void(f06aaz_f("F06PQF/DSPR  ", bad, 13));

    xel::symmetric_rank_one_update<double>(xel::packed_triangle(xel::other_triangle(triangle), n, ap), alpha,
                                           {x, n, incx});
}
