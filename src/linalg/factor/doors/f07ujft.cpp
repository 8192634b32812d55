// f07ujf_f: the inverse of a packed triangular matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "xel/internal/f07.h"

// Replaces the triangle in ap by its inverse and hands back the inversion's own status as info; a
// refused argument ends the call before ap is touched.
void f07ujf_f(const char* uplo, const char* diag, Integer n, double ap[], Integer* info, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    const Integer bad = xel::Check().triangle(1, triangle).diagonal(2, diagonal).sizes(3, n);
    if (xel::worker_refuses("F07UJF/DTPTRI", bad, info)) return;

    *info = xel::invert_packed_triangle(triangle, diagonal, n, ap);
}
