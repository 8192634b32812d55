// f07gjf_f: the inverse of a packed matrix from its Cholesky factor.
#include "linalg/factor/info.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "xel/internal/f07.h"

void f07gjf_f(const char* uplo, Integer n, double ap[], Integer* info, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    if (xel::worker_refuses("F07GJF/DPPTRI", xel::Check().triangle(1, triangle).sizes(2, n), info)) return;

    *info = xel::invert_packed_triangle(triangle, NotUnitTriangular, n, ap);
    if (*info == 0) xel::multiply_packed_by_own_transpose(triangle, n, ap);
}
