// f06zac: C := alpha op(A) op(B) + beta C, complex, row-major.
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments by position and leaves C alone if one is bad, then multiplies by the same
// template as the real product, here for Complex.
void f06zac(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, Complex alpha,
            const Complex a[], Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc)
{
    // A transpose with or without conjugation needs the same strides: for m = 2, n = 5, k = 3, tda
    // is at least 3 plain and 2 otherwise, tdb 5 and 3.
    const Integer bad = xel::Check()
                            .transpose(1, transa)
                            .transpose(2, transb)
                            .sizes(3, m, n, k)
                            .stride(8, tda, transa == NoTranspose ? k : m)
                            .stride(10, tdb, transb == NoTranspose ? n : k)
                            .stride(13, tdc, n);
    if (bad != 0) return f06aaz("f06zac/zgemm", bad);

    xel::general_matrix_product<Complex>(transa, transb, m, n, k, alpha, {a, tda}, {b, tdb}, beta, {c, tdc});
}
