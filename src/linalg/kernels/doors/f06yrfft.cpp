// f06yrf_f: C := alpha A B' + alpha B A' + beta C or C := alpha A' B + alpha B' A + beta C for a symmetric C,
// column-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "xel/internal/f06.h"

void f06yrf_f(const char* uplo, const char* trans, Integer n, Integer k, double alpha, const double a[], Integer lda,
              const double b[], Integer ldb, double beta, double c[], Integer ldc, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(trans);
    const bool plain = op == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, triangle)
                            .transpose(2, op)
                            .sizes(3, n, k)
                            .stride(7, lda, plain ? n : k)
                            .stride(9, ldb, plain ? n : k)
                            .stride(12, ldc, n);
    if (bad != 0) return void(f06aaz_f("F06YRF/DSYR2K", bad, 13));

    xel::rank_2k_update<double>({xel::other_triangle(triangle), plain, false, n, k, alpha, beta, {c, ldc}}, {a, lda},
                                {b, ldb});
}
