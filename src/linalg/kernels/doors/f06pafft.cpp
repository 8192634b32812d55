// f06paf_f: y := alpha op(A) x + beta y, column-major.
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Checks the arguments, then reads the column-major m by n array as a row-major n by m one. That
// view is A', so the transpose option is flipped to compensate.
void f06paf_f(const char* trans, Integer m, Integer n, double alpha, const double a[], Integer lda, const double x[],
              Integer incx, double beta, double y[], Integer incy, Integer)
{
    const TransposeOption op = xel::transpose_letter(trans);
    const Integer bad = xel::Check().transpose(1, op).sizes(2, m, n).stride(6, lda, m).step(8, incx).step(11, incy);
    if (bad != 0) return void(f06aaz_f("F06PAF/DGEMV ", bad, 13));

    // Without a transpose x has n elements and y has m; otherwise the lengths trade places.
    const bool plain = op == NoTranspose;
    xel::general_product<double>(xel::other_transpose(op), xel::full_matrix(n, m, a, lda), alpha,
                                 {x, plain ? n : m, incx}, beta, {y, plain ? m : n, incy});
}
