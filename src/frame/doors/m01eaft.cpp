// m01eaf_f: moves numbers to their ranks.
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Moves each number to the place that its rank names. The ranks are checked first, since scatter
// uses them as places.
void m01eaf_f(double rv[], Integer m1, Integer m2, Integer irank[], Integer* ifail)
{
    const xel::IfailReport report("M01EAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "\n") || !xel::accepts_permutation(report, "IRANK", irank, m1, m2, "\n"))
        return;

    xel::scatter(irank + m1 - 1, m2 - m1 + 1, m1, rv + m1 - 1);
    report.success();
}
