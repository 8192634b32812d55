// m01cbf_f: sorts integers.
#include "frame/number_sort.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Sorts elements m1 to m2, counted from 1, in place and ascending, and reverses the sorted section
// when the order asks for descending.
void m01cbf_f(Integer iv[], Integer m1, Integer m2, const char* order, Integer* ifail)
{
    const xel::IfailReport report("M01CBF", ifail);
    if (!xel::accepts_section(report, m1, m2, "\n") || !xel::accepts_order(report, order, "\n")) return;

    xel::sort_numbers(iv + m1 - 1, iv + m2);
    if (xel::descends(order)) std::reverse(iv + m1 - 1, iv + m2);
    report.success();
}
