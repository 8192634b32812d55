// y90djc: C := alpha op(A) op(B) + beta C for complex matrices.
#include "linalg/kernels/options.hpp"
#include "testsupport/bad_parameter.hpp"
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

// Turns the two letters into options, checks the arguments with them, and hands the same options
// to multiply. A nonzero result of the check goes to end_for_bad_parameter with the routine's
// name.
void y90djc(char transa, char transb, Integer m, Integer n, Integer k, Complex alpha, const Complex a[], Integer lda,
            const Complex b[], Integer ldb, Complex beta, Complex c[], Integer ldc)
{
    const TransposeOption op_a = xel::transpose_letter(&transa), op_b = xel::transpose_letter(&transb);
    // The numbers are positions in the parameter list, such as 1 for transa, 8 for lda and 13 for
    // ldc, so they must follow any change to it.
    const Integer bad = xel::Check()
                            .transpose(1, op_a)
                            .transpose(2, op_b)
                            .sizes(3, m, n, k)
                            .stride(8, lda, op_a == NoTranspose ? m : k)
                            .stride(10, ldb, op_b == NoTranspose ? k : n)
                            .stride(13, ldc, m);
    if (bad != 0) xel::testsupport::end_for_bad_parameter("y90djc", bad);
    xel::testsupport::multiply<Complex>(op_a, op_b, m, n, k, alpha, {a, lda}, {b, ldb}, beta, {c, ldc});
}
