// f02wuf_f: the singular value decomposition of a real upper triangular matrix, column-major.
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/singular_values.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/internal/f02.h"

// Turns column-major arrays into the row-major layout that triangular_svd is given here, runs it,
// turns them back, and translates the outcome into ifail. Refused arguments give -1, lack of
// memory -2, and a failed iteration the positive count of values not found.
void f02wuf_f(Integer n, double a[], Integer lda, Integer ncolb, double b[], Integer ldb, Boolean wantq, double q[],
              Integer ldq, double sv[], Boolean wantp, double work[], Integer* ifail)
{
    const xel::IfailReport report("F02WUF", ifail);
    const bool refused = xel::ArgumentFaults("F02WUF", report)
                             .require(n >= 0, "N", n)
                             .require(lda >= n, "LDA", lda)
                             .require(ncolb >= 0, "NCOLB", ncolb)
                             .require(ncolb <= 0 || ldb >= n, "LDB", ldb)
                             .require(!wantq || ldq >= n, "LDQ", ldq)
                             .refuse(-1);
    if (refused) return;
    if (n == 0) return report.success();

    // A is transposed in place. B needs no such step, as its view has a step of 1 between rows and
    // ldb between columns.
    xel::transpose<double>(n, {a, lda});
    const xel::BidiagonalOutcome outcome =
        xel::triangular_svd<double>(n, a, lda, {ncolb, {b, 1, ldb}}, {wantq != 0, q, ldq}, sv, wantp != 0, work);
    // Comes before the outcome is examined, so that the caller gets column-major arrays back on
    // failure too.
    xel::transpose<double>(n, {a, lda});
    if (wantq) xel::transpose<double>(n, {q, ldq});

    if (outcome.out_of_memory) return report.error(-2, "    There is not enough memory.");
    if (outcome.left > 0)
        return report.error(outcome.left,
                            "    The QR algorithm has failed to converge.\n"
                            "    %6ld singular values have NOT been found.",
                            outcome.left);
    report.success();
}
