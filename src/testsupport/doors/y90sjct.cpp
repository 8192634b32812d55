// y90sjc: C := alpha op(A) op(B) + beta C for real matrices.
#include "linalg/kernels/options.hpp"
#include "testsupport/bad_parameter.hpp"
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

// Checks the options, sizes and strides by argument position, then passes the product on to the
// shared multiplication.
void y90sjc(char transa, char transb, Integer m, Integer n, Integer k, double alpha, const double a[], Integer tda,
            const double b[], Integer tdb, double beta, double c[], Integer tdc)
{
    const TransposeOption op_a = xel::transpose_letter(&transa), op_b = xel::transpose_letter(&transb);
    // Strides count along rows: a plain A is m by k and needs tda of at least k, a transposed one
    // is stored k by m and needs m.
    const Integer bad = xel::Check()
                            .transpose(1, op_a)
                            .transpose(2, op_b)
                            .sizes(3, m, n, k)
                            .stride(8, tda, op_a == NoTranspose ? k : m)
                            .stride(10, tdb, op_b == NoTranspose ? n : k)
                            .stride(13, tdc, n);
    // No return follows, so bad arguments are kept from the multiplication just if this call does
    // not come back.
    if (bad != 0) xel::testsupport::end_for_bad_parameter("Y90SJC", bad);
    xel::testsupport::multiply<double>(op_a, op_b, m, n, k, alpha, {a, tda}, {b, tdb}, beta, {c, tdc});
}
