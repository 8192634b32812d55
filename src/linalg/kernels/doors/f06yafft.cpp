// f06yaf_f: C := alpha op(A) op(B) + beta C, column-major.
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

// Computes the product through the row-major routine by transposing the whole equation, since
// column-major storage read by rows is the transpose. The factors therefore trade places, as do m
// and n, while each keeps its own option.
void f06yaf_f(const char* transa, const char* transb, Integer m, Integer n, Integer k, double alpha, const double a[],
              Integer lda, const double b[], Integer ldb, double beta, double c[], Integer ldc, Integer, Integer)
{
    const TransposeOption op_a = xel::transpose_letter(transa), op_b = xel::transpose_letter(transb);
    const Integer bad = xel::Check()
                            .transpose(1, op_a)
                            .transpose(2, op_b)
                            .sizes(3, m, n, k)
                            .stride(8, lda, op_a == NoTranspose ? m : k)
                            .stride(10, ldb, op_b == NoTranspose ? k : n)
                            .stride(13, ldc, m);
    // The last argument is the length of the name, trailing blank included; the cast drops the
    // result of f06aaz_f.
    if (bad != 0) return void(f06aaz_f("F06YAF/DGEMM ", bad, 13));

    xel::general_matrix_product<double>(op_b, op_a, n, m, k, alpha, {b, ldb}, {a, lda}, beta, {c, ldc});
}
