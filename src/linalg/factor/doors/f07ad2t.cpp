// f07ad2, f07adj: exchange rows as a factorisation has done, column-major and row-major.
#include "linalg/factor/lu.hpp"
#include "xel/internal/f07.h"

static void exchange(Integer n, const xel::MatrixView<double>& a, Integer k1, Integer k2, const double ipiv[],
                     Integer incx)
{
    // Rows count from 0 and find their entry at row times step, so the pointer is shifted to make
    // the first one use ipiv[k1 - 1]. With k1 = 3 and incx = 2 the shift is -2, and rows 2 and 3
    // use ipiv[2] and ipiv[4].
    const std::ptrdiff_t first = std::ptrdiff_t{k1} - 1, step = incx;
    if (step > 0) xel::exchange_rows<double, double>(k1 - 1, k2, {ipiv + first * (1 - step), step}, n, a);
    else if (step < 0) xel::exchange_rows<double, double>(k1 - 1, k2, {ipiv, -step}, n, a, BackwardSequence);
}

void f07ad2(Integer n, double a[], Integer lda, Integer k1, Integer k2, const double ipiv[], Integer incx)
{
    exchange(n, {a, 1, lda}, k1, k2, ipiv, incx);
}
void f07adj(Integer n, double a[], Integer lda, Integer k1, Integer k2, const double ipiv[], Integer incx)
{
    exchange(n, {a, lda}, k1, k2, ipiv, incx);
}
