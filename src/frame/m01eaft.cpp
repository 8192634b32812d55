// m01eaf_f: moves numbers to their ranks.
#include "frame/permutation.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Moves elements m1 to m2 of rv, counted from 1, to the positions that irank gives. The ranks are
// checked first, so rv is unchanged when they are no permutation of m1 to m2.
void m01eaf_f(double rv[], Integer m1, Integer m2, Integer irank[], Integer* ifail)
{
    const xel::IfailReport report("M01EAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "\n")) return;
    const Integer n = m2 - m1 + 1;
    if (const auto fault = xel::check_permutation(irank + m1 - 1, n, m1); fault != xel::PermutationFault::none)
        return report.error(static_cast<Integer>(fault),
                            " ** IRANK(M1:M2) does not contain a permutation of the integers M1 to M2\n");

    xel::scatter(irank + m1 - 1, n, m1, rv + m1 - 1);
    report.success();
}
