// f01rdc: multiplies a complex matrix by the unitary factor that f01rcc has left.
#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

void f01rdc(TransposeOption trans, Xel_ReflectorScalars wheret, Integer m, Integer n, const Complex a[], Integer tda,
            const Complex theta[], Integer ncolb, Complex b[], Integer tdb, XelError* fail)
{
    const xel::Report report("f01rdc", fail);
    if (ncolb == 0 || n == 0) return report.success();
    if (!report.one_of("trans", trans, {NoTranspose, ConjugateTranspose}) || !xel::knows_place(report, wheret)) return;
    xel::multiply_by_factor<Complex>(report, trans, wheret, m, n, a, tda, theta, ncolb, b, tdb);
}
