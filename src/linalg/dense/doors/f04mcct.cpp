// f04mcc: solves a system with the factors of a variable-bandwidth matrix.
#include "linalg/dense/envelope.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f04.h"

namespace {

// Checks the factors before x is written. It reads al at places that it sums up from row, so
// accepts_envelope must have accepted the lengths and lal first.
bool accepts_factors(const xel::Report& report, Xel_SkylineSolve selct, Integer n, const double al[], const double d[],
                     const Integer row[])
{
    // d is read only for a system with D, so the others don't need it.
    for (Integer i = 0; xel::uses_diagonal(selct) && i < n; ++i)
        if (d[i] == 0.0) return report.error<XE_ZERO_DIAG>("D", "d", i), false;
    // Starting from -1, each length leads to the last element of its row: lengths 1, 2, 2 give 0,
    // 2, 4.
    std::ptrdiff_t diagonal = -1;
    for (Integer i = 0; i < n; ++i) {
        diagonal += row[i];
        if (al[diagonal] != 1.0) return report.error<XE_NOT_UNIT_DIAG>("L", "al", diagonal), false;
    }
    return true;
}

}  // namespace

void f04mcc(Xel_SkylineSolve selct, Integer n, Integer nrhs, const double al[], Integer lal, const double d[],
            const Integer row[], const double b[], Integer tdb, double x[], Integer tdx, XelError* fail)
{
    const xel::Report report("f04mcc", fail);
    if (!xel::accepts_envelope(report, n, lal, row, "row[i]") || !report.at_least("nrhs", nrhs, 1) ||
        !report.spans("tdb", tdb, "nrhs", nrhs) || !report.spans("tdx", tdx, "nrhs", nrhs) ||
        !report.one_of("selct", selct, {Xel_LDLTX, Xel_LDX, Xel_DLTX, Xel_LLTX, Xel_LX, Xel_LTX}) ||
        !accepts_factors(report, selct, n, al, d, row))
        return;

    // The solver works in place, so x must hold the right-hand sides first.
    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, x, tdx);
    xel::solve_envelope(selct, n, {al, d, row}, nrhs, {x, tdx});
    report.success();
}
