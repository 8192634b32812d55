// f06sac: y := alpha op(A) x + beta y, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments by their position in the list, reports a bad one through f06aaz with y
// untouched, and otherwise runs the shared product.
void f06sac(TransposeOption trans, Integer m, Integer n, Complex alpha, const Complex a[], Integer tda,
            const Complex x[], Integer incx, Complex beta, Complex y[], Integer incy)
{
    const Integer bad = xel::Check().transpose(1, trans).sizes(2, m, n).stride(6, tda, n).step(8, incx).step(11, incy);
    if (bad != 0) return f06aaz("f06sac/zgemv", bad);

    // For m = 3 and n = 2 the plain product reads 2 elements of x and updates 3 of y; a transposed
    // one swaps these lengths.
    const bool plain = trans == NoTranspose;
    xel::general_product<Complex>(trans, xel::full_matrix(m, n, a, tda), alpha, {x, plain ? n : m, incx}, beta,
                                  {y, plain ? m : n, incy});
}
