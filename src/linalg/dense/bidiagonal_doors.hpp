// The checked way to the bidiagonal singular value decomposition for row-major matrices.
#pragma once

#include "linalg/dense/bidiagonal_svd.hpp"

namespace xel {

// Checks the arguments in order and stops at the first one that fails, then runs the decomposition
// on d, e and the three matrices and hands its outcome to the report.
template <class T>
void bidiagonal_svd(const Report& report, Integer n, double d[], double e[], Integer ncolb, T b[], Integer tdb,
                    Integer nrowy, T y[], Integer tdy, Integer ncolz, T z[], Integer tdz, Integer* iter,
                    Integer* failinfo)
{
    if (!report.at_least("n", n, 0)) return;
    if (!report.at_least("ncolb", ncolb, 0) || (ncolb > 0 && !report.spans("tdb", tdb, "ncolb", ncolb))) return;
    // The rows of y have n elements, so tdy is held against n; with nrowy = 0 it isn't looked at.
    if (!report.at_least("nrowy", nrowy, 0) || (nrowy > 0 && !report.spans("tdy", tdy, "n", n))) return;
    if (!report.at_least("ncolz", ncolz, 0) || (ncolz > 0 && !report.spans("tdz", tdz, "ncolz", ncolz))) return;
    // Neither iter nor failinfo is written on this path.
    if (n == 0) return report.success();

    const BidiagonalOutcome outcome = bidiagonal_svd<T>(n, d, e, {ncolb, {b, tdb}, nrowy, {y, tdy}, ncolz, {z, tdz}});
    *iter = outcome.iterations;
    // Written only when something is left, so otherwise the caller's value stays.
    if (outcome.left > 0) *failinfo = outcome.left;
    outcome.tell(report);
}

}  // namespace xel
