// f06pff_f: x := op(A) x for a triangular matrix, column-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Turns the three letters into options, checks them with the sizes and strides, and overwrites x
// with the product.
void f06pff_f(const char* uplo, const char* trans, const char* diag, Integer n, const double a[], Integer lda,
              double x[], Integer incx, Integer, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(trans);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    const Integer bad = xel::Check().triangular(1, triangle, op, diagonal).sizes(4, n).stride(6, lda, n).step(8, incx);
    if (bad != 0) return void(f06aaz_f("F06PFF/DTRMV ", bad, 13));

    // Read by rows, the array holds A', so the triangle is swapped; op stays as given because this
    // routine takes the matrix by columns.
    xel::triangular_product_by_columns<double>(
        op, diagonal, xel::full_triangle(xel::other_triangle(triangle), n, a, lda), {x, n, incx});
}
