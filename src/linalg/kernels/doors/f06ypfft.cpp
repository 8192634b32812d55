// f06ypf_f: C := alpha A A' + beta C or C := alpha A' A + beta C for a symmetric C, column-major.
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "xel/internal/f06.h"

// Updates one triangle of C through the row-major routine, for which the caller's upper triangle
// is the lower one and the reverse.
void f06ypf_f(const char* uplo, const char* trans, Integer n, Integer k, double alpha, const double a[], Integer lda,
              double beta, double c[], Integer ldc, Integer, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const TransposeOption op = xel::transpose_letter(trans);
    const bool plain = op == NoTranspose;
    const Integer bad = xel::Check()
                            .triangle(1, triangle)
                            .transpose(2, op)
                            .sizes(3, n, k)
                            .stride(7, lda, plain ? n : k)

                            .stride(10, ldc, n);
    if (bad != 0) return void(f06aaz_f("F06YPF/DSYRK ", bad, 13));

    // The second field asks for the transposed form and is plain here, where the row-major entries
    // pass !plain: A read by rows is already A', so A A' becomes the transposed product of what is
    // stored.
    xel::rank_k_update<double>({xel::other_triangle(triangle), plain, false, n, k, alpha, beta, {c, ldc}}, {a, lda});
}
