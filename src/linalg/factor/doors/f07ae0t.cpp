// f07ae0, f07aeg: solve A X = B or A' X = B with the factors of f07ad0 and of f07adg.
#include "linalg/factor/info.hpp"
#include "linalg/factor/lu.hpp"
#include "xel/internal/f07.h"

void f07ae0(const char* trans, Integer n, Integer nrhs, const double a[], Integer lda, const double ipiv[], double b[],
            Integer ldb, Integer* info)
{
    const TransposeOption op = xel::transpose_letter(trans);
    const Integer bad = xel::Check().transpose(1, op).sizes(2, n, nrhs).stride(5, lda, n).stride(8, ldb, n);
    if (xel::refuses("f07ae0", bad, info)) return;

    xel::solve_lu<double>(op, n, nrhs, {a, 1, lda}, ipiv, {b, 1, ldb});
}
void f07aeg(TransposeOption trans, Integer n, Integer nrhs, const double a[], Integer lda, const double ipiv[],
            double b[], Integer ldb, Integer* info)
{
    *info = -xel::Check().transpose(1, trans).sizes(2, n, nrhs).stride(5, lda, n).stride(8, ldb, nrhs);
    if (*info == 0) xel::solve_lu<double>(trans, n, nrhs, {a, lda}, ipiv, {b, ldb});
}
