// g02aaz: the inverse of a packed triangular matrix.
#include "linalg/kernels/options.hpp"
#include "stats/regression/packed_triangles.hpp"
#include "xel/internal/g02.h"

void g02aaz(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[])
{
    xel::stats::invert_packed(uplo, diag, n, ap);
}
void g02aaz_f(const char* uplo, const char* diag, Integer n, double ap[], Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    if (triangle != Xel_NoOption && diagonal != Xel_NoOption) xel::stats::invert_packed(triangle, diagonal, n, ap);
}
