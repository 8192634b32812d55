// f06pcf_f: y := alpha A x + beta y for a symmetric matrix, column-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Turns the uplo letter into an option, checks the arguments and leaves the result in y.
void f06pcf_f(const char* uplo, Integer n, double alpha, const double a[], Integer lda, const double x[], Integer incx,
              double beta, double y[], Integer incy, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(5, lda, n).step(7, incx).step(10, incy);
    if (bad != 0) return void(f06aaz_f("F06PCF/DSYMV ", bad, 13));

    // The upper triangle of a column-major array is the lower one when the same memory is read by
    // rows, so the triangle is swapped.
    xel::symmetric_product<double>(xel::full_triangle(xel::other_triangle(triangle), n, a, lda), alpha, {x, n, incx},
                                   beta, {y, n, incy});
}
