// f04aec: solves A X = B for a real general matrix, with iterative refinement.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "linalg/kernels/copies.hpp"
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

    const xel::Workspace<Integer> pivots(n);
    if (!pivots) return report.out_of_memory();

    xel::copy_region(xel::whole_matrix, n, n, a, tda, lu, tdlu);
    Integer passes;
    Integer outcome = xel::factorise_general<double>(n, {lu, tdlu}, pivots);
    if (outcome == XE_NOERROR)
        outcome = xel::refine_general({n, nrhs, {{a, tda}}, {b, tdb}, {c, tdc}, {r, tdr}}, {lu, tdlu}, pivots, passes);
    report.conclude(outcome);
}
