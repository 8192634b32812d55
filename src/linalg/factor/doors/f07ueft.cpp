// f07uef_f: solves op(A) X = B for a packed triangular matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "xel/internal/f07.h"

// Checks the arguments, then looks for a zero on the diagonal, and solves in place in b when there
// is none.
void f07uef_f(const char* uplo, const char* trans, const char* diag, Integer n, Integer nrhs, const double ap[],
              double b[], Integer ldb, Integer* info, Integer, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(trans);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    const Integer bad = xel::Check().triangular(1, triangle, op, diagonal).sizes(4, n, nrhs).stride(8, ldb, n);
    if (xel::worker_refuses("F07UEF/DTPTRS", bad, info)) return;

    *info = xel::zero_on_packed_diagonal(triangle, diagonal, n, ap);
    // A zero pivot would be divided by, so a nonzero info ends the call with b as it came.
    if (*info == 0) xel::solve_packed_triangle(triangle, op, diagonal, n, nrhs, ap, b, ldb);
}
