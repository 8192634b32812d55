// m01cbf_f: sorts integers.
#include "frame/number_sort.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

// Works as m01caf_f does, but hands sort_section a lambda that calls sort_numbers on Integer
// pointers.
void m01cbf_f(Integer iv[], Integer m1, Integer m2, const char* order, Integer* ifail)
{
    xel::sort_section(xel::IfailReport("M01CBF", ifail), iv, m1, m2, order,
                      [](Integer* first, Integer* last) { xel::sort_numbers(first, last); });
}
