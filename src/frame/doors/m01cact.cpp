// m01cac: sorts numbers.
#include "frame/number_sort.hpp"
#include "frame/records.hpp"

// Sorts the whole vector ascending, in place, and reverses it if a descending order is wanted.
void m01cac(double vec[], size_t n, Xel_SortOrder order, XelError* fail)
{
    const xel::Report report("m01cac", fail);
    // A single number succeeds whatever the order says.
    if (n == 1) return report.success();
    if (!xel::accepts_order(report, order) || (n == 0 && !report.at_least("n", 0, 1)) || !xel::accepts_count(report, n))
        return;

    xel::sort_doubles(vec, vec + n);
    if (order == Xel_Descending) std::reverse(vec, vec + n);
    report.success();
}
