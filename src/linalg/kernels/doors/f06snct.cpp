// f06snc: A := alpha x conj(y)' + A, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks sizes, steps and stride, then adds the outer product, where x has m elements and y has n.
// ConjugateTranspose is what conjugates y: alpha = 1, x = 1 and y = i add -i.
void f06snc(Integer m, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[], Integer incy,
            Complex a[], Integer tda)
{
    const Integer bad = xel::Check().sizes(1, m, n).step(5, incx).step(7, incy).stride(9, tda, n);
    if (bad != 0) return f06aaz("f06snc/zgerc", bad);

    xel::rank_one_update<Complex>(xel::full_matrix(m, n, a, tda), alpha, {x, m, incx}, {y, n, incy},
                                  ConjugateTranspose);
}
