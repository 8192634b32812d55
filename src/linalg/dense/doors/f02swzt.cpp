// f02swz_f: reduces a real upper triangular matrix, column-major, to bidiagonal form by plane rotations.
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/rotation_doors.hpp"
#include "xel/internal/f02.h"

// Checks all the sizes and then runs the reduction on column-major views, where the step between
// rows is 1 and the leading dimension separates columns.
void f02swz_f(Integer n, double a[], Integer lda, double d[], double e[], Integer ncoly, double y[], Integer ldy,
              Boolean wantq, double q[], Integer ldq, Integer* ifail)
{
    const xel::IfailReport report("F02SWZ", ifail);
    // ldy matters only if y has columns and ldq only if q is wanted, so callers without them may
    // pass any value there.
    const bool refused = xel::ArgumentFaults("F02SWZ", report)
                             .require(n >= 0, "N", n)
                             .require(lda >= n, "LDA", lda)
                             .require(ncoly >= 0, "NCOLY", ncoly)
                             .require(ncoly <= 0 || ldy >= n, "LDY", ldy)
                             .require(!wantq || ldq >= n, "LDQ", ldq)
                             .refuse(-1);
    if (refused) return;
    xel::reduce_real_triangle(n, {a, 1, lda}, d, e, ncoly, {y, 1, ldy}, wantq, {q, 1, ldq});
    report.success();
}
