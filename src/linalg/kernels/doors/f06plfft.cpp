// f06plf_f: solves op(A) z = x into x for a triangular matrix packed by columns.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Turns the three letters into options and checks the arguments, then overwrites the right-hand
// side x with the solution.
void f06plf_f(const char* uplo, const char* trans, const char* diag, Integer n, const double ap[], double x[],
              Integer incx, Integer, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(trans);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    const Integer bad = xel::Check().triangular(1, triangle, op, diagonal).sizes(4, n).step(7, incx);
    if (bad != 0) return void(f06aaz_f("F06PLF/DTPSV ", bad, 13));

    // An upper triangle packed by columns, a11, a12, a22, has the layout of a lower one packed by
    // rows, so only the triangle is swapped and op is kept.
    xel::triangular_solve_by_columns<double>(op, diagonal, xel::packed_triangle(xel::other_triangle(triangle), n, ap),
                                             {x, n, incx});
}
