// f08gef: reduces a packed symmetric matrix to tridiagonal form.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "xel/internal/f08.h"

// Reduces the packed triangle in place; an empty matrix returns before any view is made.
void f08gef(TriangleOption uplo, Integer n, double ap[], double d[], double e[], double tau[], Integer* info)
{
    if (xel::refuses("F08GEF/DSPTRD", xel::Check().triangle(1, uplo).sizes(2, n), info) || n == 0) return;

    const xel::Tridiagonal t{d, e, tau};
    // The upper half is handled in reversed order, so d, e and tau are reversed to match it.
    xel::reduce_to_tridiagonal(xel::packed_half(uplo, n, ap), uplo == LowerTriangle ? t : t.reversed(n));
}
