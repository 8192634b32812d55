// f02sxz_f: applies or forms the right factor P' that f02swz_f has left.
#include "linalg/dense/argument_faults.hpp"
#include "linalg/dense/rotation_doors.hpp"
#include "xel/internal/f02.h"

// Checks the sizes, then applies or forms the factor on column-major views, with the caller's work
// in place of allocated space.
void f02sxz_f(Integer n, double a[], Integer lda, Integer ncoly, double y[], Integer ldy, double work[], Integer* ifail)
{
    const xel::IfailReport report("F02SXZ", ifail);
    const bool refused = xel::ArgumentFaults("F02SXZ", report)
                             .require(n >= 0, "N", n)
                             .require(lda >= n, "LDA", lda)
                             .require(ncoly >= 0, "NCOLY", ncoly)
                             .require(ncoly <= 0 || ldy >= n, "LDY", ldy)
                             .refuse(-1);
    if (refused) return;
    // The sines start n - 1 elements after the cosines, at work[3] for n = 4. For n = 0 that would
    // point before work.
    if (n > 0) xel::use_right_factor<double>(n, {a, 1, lda}, {work, work + n - 1}, ncoly, {y, 1, ldy});
    report.success();
}
