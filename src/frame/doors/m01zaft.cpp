// m01zaf_f: inverts a permutation.
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Inverts the section in place, its values counted from m1: with m1 = 1, the values 2, 3, 1 become
// 3, 1, 2.
void m01zaf_f(Integer iperm[], Integer m1, Integer m2, Integer* ifail)
{
    const xel::IfailReport report("M01ZAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "") || !xel::accepts_permutation(report, "IPERM", iperm, m1, m2, ""))
        return;

    xel::invert_permutation(iperm + m1 - 1, m2 - m1 + 1, m1);
    report.success();
}
