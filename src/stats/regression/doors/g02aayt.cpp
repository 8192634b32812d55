// g02aay: A' A for a packed triangular matrix A.
#include "linalg/kernels/options.hpp"
#include "stats/regression/packed_triangles.hpp"
#include "xel/internal/g02.h"

void g02aay(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[])
{
    xel::stats::square_packed(uplo, diag, n, ap);
}
void g02aay_f(const char* uplo, const char* diag, Integer n, double ap[], Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    if (triangle != Xel_NoOption && diagonal != Xel_NoOption) xel::stats::square_packed(triangle, diagonal, n, ap);
}
