// f06yjf_f: solves op(A) X = alpha B or X op(A) = alpha B for a triangular A, column-major.
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "xel/internal/f06.h"

// Solves through the row-major routine, to which column-major storage looks transposed.
// Transposing op(A) X = alpha B puts the unknown on the other side of A, so the side, the stored
// triangle and the sizes m and n all flip, while the transpose and diagonal options stay.
void f06yjf_f(const char* side, const char* uplo, const char* transa, const char* diag, Integer m, Integer n,
              double alpha, const double a[], Integer lda, double b[], Integer ldb, Integer, Integer, Integer, Integer)
{
    const SideOption where = xel::side_letter(side);
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(transa);
    const DiagonalOption diagonal = xel::diagonal_letter(diag);
    // Checks run on the caller's own arguments, before the flip, so that the reported position
    // matches the caller's list; ldb must span a column of m elements.
    const Integer bad = xel::Check()
                            .side(1, where)
                            .triangular(2, triangle, op, diagonal)
                            .sizes(5, m, n)
                            .stride(9, lda, where == LeftSide ? m : n)
                            .stride(11, ldb, m);
    if (bad != 0) return void(f06aaz_f("F06YJF/DTRSM ", bad, 13));

    xel::triangular_matrix_solve<double>(
        xel::other_side(where), {{a, lda}, xel::other_triangle(triangle), op, diagonal}, n, m, alpha, {b, ldb});
}
