// f06prf_f: A := alpha (x y' + y x') + A for a symmetric matrix, column-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Turns the uplo letter into an option, checks the arguments and updates one triangle in place.
void f06prf_f(const char* uplo, Integer n, double alpha, const double x[], Integer incx, const double y[], Integer incy,
              double a[], Integer lda, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).step(5, incx).step(7, incy).stride(9, lda, n);
    // The 13 is the length of the name with its trailing space.
    if (bad != 0) return void(f06aaz_f("F06PRF/DSYR2 ", bad, 13));

    // Only the triangle is swapped for the row-major view; x and y keep their places because the
    // update is symmetric in them.
    xel::symmetric_rank_two_update<double>(xel::full_triangle(xel::other_triangle(triangle), n, a, lda), alpha,
                                           {x, n, incx}, {y, n, incy});
}
