// f07tjf_f, f07tjz_f: the inverse of a triangular matrix.
#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f07.h"

// Views the column-major array as a lower triangle whichever triangle holds the matrix, so one
// inversion serves both, and its return value becomes info. The two doors differ just in the name
// they pass for a refused argument, so a change here reaches both.
static void invert(const char* name, const char* uplo, const char* diag, Integer n, double a[], Integer lda,
                   Integer* info)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    const Integer bad = xel::Check().triangle(1, triangle).diagonal(2, diagonal).sizes(3, n).stride(5, lda, n);
    if (xel::worker_refuses(name, bad, info)) return;

    *info = xel::invert_lower_triangle(n, xel::as_lower<double>(triangle, {a, 1, lda}), diagonal);
}

void f07tjf_f(const char* uplo, const char* diag, Integer n, double a[], Integer lda, Integer* info, Integer, Integer)
{
    invert("F07TJF/DTRTRI", uplo, diag, n, a, lda, info);
}
void f07tjz_f(const char* uplo, const char* diag, Integer n, double a[], Integer lda, Integer* info, Integer, Integer)
{
    invert("F07TJZ/DTRTI2", uplo, diag, n, a, lda, info);
}
