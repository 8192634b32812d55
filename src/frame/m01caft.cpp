// m01caf_f: sorts numbers.
#include "frame/number_sort.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Sorts elements m1 to m2, counted from 1, in place: ascending with NaNs last, then reversed for a
// descending order, which puts NaNs first.
void m01caf_f(double rv[], Integer m1, Integer m2, const char* order, Integer* ifail)
{
    const xel::IfailReport report("M01CAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "\n") || !xel::accepts_order(report, order, "\n")) return;

    xel::sort_doubles(rv + m1 - 1, rv + m2);
    if (xel::descends(order)) std::reverse(rv + m1 - 1, rv + m2);
    report.success();
}
