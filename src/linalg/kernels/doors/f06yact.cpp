// f06yac: C := alpha op(A) op(B) + beta C, row-major.
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Validates the options, sizes and strides before the shared product touches C; a bad argument is
// reported by its position and ends the call.
void f06yac(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, double alpha,
            const double a[], Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc)
{
    // Strides must cover a stored row, not a row of op(A): for m = 2, n = 3, k = 4, tda needs 4
    // when A is plain and 2 when transposed, and tdb needs 3 or 4.
    const Integer bad = xel::Check()
                            .transpose(1, transa)
                            .transpose(2, transb)
                            .sizes(3, m, n, k)
                            .stride(8, tda, transa == NoTranspose ? k : m)
                            .stride(10, tdb, transb == NoTranspose ? n : k)
                            .stride(13, tdc, n);
    if (bad != 0) return f06aaz("f06yac/dgemm", bad);

    xel::general_matrix_product<double>(transa, transb, m, n, k, alpha, {a, tda}, {b, tdb}, beta, {c, tdc});
}
