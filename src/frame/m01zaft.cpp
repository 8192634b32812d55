// m01zaf_f: inverts a permutation.
#include "frame/permutation.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Replaces the permutation of m1 to m2 in iperm by its inverse, once it is known to be one. With
// m1 = 1, the entries 2 3 1 become 3 1 2.
void m01zaf_f(Integer iperm[], Integer m1, Integer m2, Integer* ifail)
{
    const xel::IfailReport report("M01ZAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "")) return;
    const Integer n = m2 - m1 + 1;
    if (const auto fault = xel::check_permutation(iperm + m1 - 1, n, m1); fault != xel::PermutationFault::none)
        return report.error(static_cast<Integer>(fault),
                            " ** IPERM(M1:M2) does not contain a permutation of the integers M1 to M2");

    xel::invert_permutation(iperm + m1 - 1, n, m1);
    report.success();
}
