// m01caf_f: sorts numbers.
#include "frame/number_sort.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Passes the section's bounds, the order and the report to sort_section, with sort_doubles as the
// sorter.
void m01caf_f(double rv[], Integer m1, Integer m2, const char* order, Integer* ifail)
{
    xel::sort_section(xel::IfailReport("M01CAF", ifail), rv, m1, m2, order, xel::sort_doubles);
}
