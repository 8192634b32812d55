// g02aax: the transpose of a packed triangle.
#include "linalg/factor/packed_cholesky.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/g02.h"

namespace {

void transpose_packed(TriangleOption uplo, Integer n, const double ap[], double b[])
{
    if (uplo != UpperTriangle && uplo != LowerTriangle) return;
    const auto columns = xel::packed_columns(uplo, n, ap);
    for (Integer i = 0; i < n; ++i) {
        const Integer first = uplo == UpperTriangle ? i : 0, end = uplo == UpperTriangle ? n : i + 1;
        for (Integer j = first; j < end; ++j) *b++ = *(columns.diagonal(j) + (i - j));
    }
}

}  // namespace

void g02aax(TriangleOption uplo, Integer n, const double ap[], double b[]) { transpose_packed(uplo, n, ap, b); }
void g02aax_f(const char* uplo, Integer n, const double ap[], double b[], Integer)
{
    transpose_packed(xel::triangle_letter(uplo), n, ap, b);
}
