// f07gef_f: solves A X = B with the Cholesky factor of a packed matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "xel/internal/f07.h"

// Solves in two triangular sweeps over b, so the second must start from what the first left there.
void f07gef_f(const char* uplo, Integer n, Integer nrhs, const double ap[], double b[], Integer ldb, Integer* info,
              Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n, nrhs).stride(6, ldb, n);
    if (xel::worker_refuses("F07GEF/DPPTRS", bad, info)) return;

    // An upper factor means A = U^T U, so U^T is solved first; a lower one means A = L L^T, so L
    // is.
    const TransposeOption first = triangle == UpperTriangle ? Transpose : NoTranspose;
    xel::solve_packed_triangle(triangle, first, NotUnitTriangular, n, nrhs, ap, b, ldb);
    xel::solve_packed_triangle(triangle, xel::other_transpose(first), NotUnitTriangular, n, nrhs, ap, b, ldb);
}
