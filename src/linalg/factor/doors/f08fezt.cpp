// f08fez, f08fez_f: reduce a symmetric matrix to tridiagonal form, without a work array.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "xel/internal/f08.h"

// Calls the same reduction as f08fef, but with a null work array of length 0, so
// reduce_to_tridiagonal has to keep accepting that pair. The results go to the same places: d, e,
// tau and a itself.
void f08fez(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[], Integer* info)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n);
    if (xel::refuses("F08FEZ/DSYTD2", bad, info)) return;

    xel::reduce_to_tridiagonal(triangle, n, {a, lda}, {d, e, tau}, nullptr, 0);
}

void f08fez_f(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[], Integer* info,
              Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n);
    if (xel::worker_refuses("F08FEZ/DSYTD2", bad, info)) return;

    // The steps 1 and lda make this view column-major; with {a, lda} the stored triangle would be
    // seen as the opposite one.
    xel::reduce_to_tridiagonal(triangle, n, {a, 1, lda}, {d, e, tau}, nullptr, 0);
}
