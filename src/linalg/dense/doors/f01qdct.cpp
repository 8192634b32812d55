// f01qdc: multiplies a real matrix by the orthogonal factor that f01qcc has left.
#include <algorithm>

#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

void f01qdc(TransposeOption trans, Xel_ReflectorScalars wheret, Integer m, Integer n, const double a[], Integer tda,
            const double zeta[], Integer ncolb, double b[], Integer tdb, XelError* fail)
{
    const xel::Report report("f01qdc", fail);
    if (!report.one_of("trans", trans, {NoTranspose, Transpose, ConjugateTranspose}) ||
        !xel::knows_place(report, wheret))
        return;
    if (std::min(ncolb, n) == 0) return report.success();
    xel::multiply_by_factor<double>(report, trans, wheret, m, n, a, tda, zeta, ncolb, b, tdb);
}
