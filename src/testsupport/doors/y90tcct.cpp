// y90tcc: sorts numbers.
#include <utility>

#include "frame/letters.hpp"
#include "testsupport/gap_sort.hpp"
#include "xel/y90.h"

void y90tcc(char order, double x[], Integer n)
{
    // Any letter other than A, in either case, gives descending order.
    const bool ascending = xel::same_letter(order, 'A');
    // The comparisons are strict, so equal numbers are never exchanged.
    xel::testsupport::sort_over_gaps(
        n, [=](std::ptrdiff_t i, std::ptrdiff_t j) { return ascending ? x[j] < x[i] : x[j] > x[i]; },
        [=](std::ptrdiff_t i, std::ptrdiff_t j) { std::swap(x[i], x[j]); });
}
