// f04aec: solves A X = B for a real general matrix, with iterative refinement.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f03.h"
#include "xel/f04.h"

void f04aec(Integer n, Integer nrhs, const double a[], Integer tda, const double b[], Integer tdb, double c[],
            Integer tdc, double lu[], Integer tdlu, double r[], Integer tdr, XelError* fail)
{
    const xel::Report report("f04aec", fail);
    // What the factorisation would refuse is told as its failure.
    if (n < 1 || tda < n || tdlu < n) return report.error<XE_SINGULAR>();
    if (!report.spans("tdb", tdb, "nrhs", nrhs) || !report.spans("tdc", tdc, "nrhs", nrhs) ||
        !report.spans("tdr", tdr, "nrhs", nrhs))
        return;

    const xel::Workspace<Integer> pivot(n);
    if (!pivot) return report.out_of_memory();

    xel::copy_region(xel::whole_matrix, n, n, a, tda, lu, tdlu);
    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, c, tdc);

    xel::SilentError inner;
    double det_mantissa;
    Integer det_exponent, passes;
    f03afc(n, lu, tdlu, pivot, &det_mantissa, &det_exponent, &inner);
    if (inner.failed()) return report.pass_on(inner);

    f04ahc(n, nrhs, a, tda, lu, tdlu, pivot, b, tdb, c, tdc, r, tdr, &passes, &inner);
    if (inner.failed()) return report.pass_on(inner);
    report.success();
}
