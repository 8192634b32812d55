// f08fef, f08fef_f: reduce a symmetric matrix to tridiagonal form.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "xel/internal/f08.h"

// Reduces one triangle of a in place: the diagonal goes to d, the off-diagonal to e and the
// reflector scalars to tau. The two doors differ in the layout of a and in the source of the block
// size.
void f08fef(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[], double work[],
            Integer lwork, Integer* info)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n).stride(9, lwork, 1);
    if (xel::refuses("F08FEF/DSYTRD", bad, info)) return;

    // Unlike in the QR doors, work and lwork are passed on to the reduction, so this must come
    // before work[0] is overwritten with the size.
    xel::reduce_to_tridiagonal(triangle, n, {a, lda}, {d, e, tau}, work, lwork);
    work[0] = xel::block_size("F08FEF").room(n, n, 1);
}

void f08fef_f(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[], double work[],
              Integer lwork, Integer* info, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    // lwork is checked against 1, not n; the larger room is just reported at the end.
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n).stride(9, lwork, 1);
    if (xel::worker_refuses("F08FEF/DSYTRD", bad, info)) return;

    xel::reduce_to_tridiagonal(triangle, n, {a, 1, lda}, {d, e, tau}, work, lwork);
    work[0] = xel::worker_block_size("F08FEF").room(n, n, 1);
}
