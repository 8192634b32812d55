// f06sbc: y := alpha op(A) x + beta y for a band matrix, row-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments, then passes the band to the same general product that serves full
// matrices, with x and y swapping lengths when the matrix is transposed.
void f06sbc(TransposeOption trans, Integer m, Integer n, Integer kl, Integer ku, Complex alpha, const Complex a[],
            Integer tda, const Complex x[], Integer incx, Complex beta, Complex y[], Integer incy)
{
    // Each row stores kl + ku + 1 elements, so kl = 1 and ku = 2 need tda of at least 4. The sum
    // is formed in 64 bits so that large bandwidths cannot overflow it.
    const Integer bad = xel::Check()
                            .transpose(1, trans)
                            .sizes(2, m, n, kl, ku)
                            .stride(8, tda, std::int64_t{kl} + ku + 1)
                            .step(10, incx)
                            .step(13, incy);
    if (bad != 0) return f06aaz("f06sbc/zgbmv", bad);

    const bool plain = trans == NoTranspose;
    xel::general_product<Complex>(trans, xel::band_matrix(m, n, kl, ku, a, tda), alpha, {x, plain ? n : m, incx}, beta,
                                  {y, plain ? m : n, incy});
}
