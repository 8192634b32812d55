// f02syz_f: the singular value decomposition of a real bidiagonal matrix, with column-major matrices that go along.
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/bidiagonal_svd.hpp"
#include "xel/internal/f02.h"

// Checks the sizes, runs the shared decomposition on column-major views and translates its outcome
// into ifail. The value is -1 for bad arguments, -2 for lack of memory, and the count of missing
// singular values when the iterations fail.
void f02syz_f(Integer n, double d[], double e[], Integer ncolb, double b[], Integer ldb, Integer nrowy, double y[],
              Integer ldy, Integer ncolz, double z[], Integer ldz, double work[], Integer* ifail)
{
    const xel::IfailReport report("F02SYZ", ifail);
    // b and z have n rows, but y has nrowy, so ldy is held against nrowy. Each leading dimension
    // counts only if its matrix is present.
    const bool refused = xel::ArgumentFaults("F02SYZ", report)
                             .require(n >= 0, "N", n)
                             .require(ncolb >= 0, "NCOLB", ncolb)
                             .require(ncolb <= 0 || ldb >= n, "LDB", ldb)
                             .require(nrowy >= 0, "NROWY", nrowy)
                             .require(nrowy <= 0 || ldy >= nrowy, "LDY", ldy)
                             .require(ncolz >= 0, "NCOLZ", ncolz)
                             .require(ncolz <= 0 || ldz >= n, "LDZ", ldz)
                             .refuse(-1);
    if (refused) return;
    // Leaves before work[0] is written.
    if (n == 0) return report.success();

    const xel::BidiagonalOutcome outcome =
        xel::bidiagonal_svd<double>(n, d, e, {ncolb, {b, 1, ldb}, nrowy, {y, 1, ldy}, ncolz, {z, 1, ldz}});
    if (outcome.out_of_memory) return report.error(-2, "    There is not enough memory.");
    // Stored before the test for convergence, so the count is there after a failure too.
    work[0] = outcome.iterations;
    if (outcome.left > 0)
        return report.error(outcome.left,
                            "    The QR algorithm has failed to converge.\n"
                            "    %6ld singular values have NOT been found.",
                            outcome.left);
    report.success();
}
