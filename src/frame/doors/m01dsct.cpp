// m01dsc: ranks records.
#include "frame/records.hpp"

// Leaves the records in place and writes their ranks, counted from 0, by inverting the sorted
// indices within the caller's array.
void m01dsc(const void* vec, size_t n, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order, Integer ranks[],
            XelError* fail)
{
    const xel::Report report("m01dsc", fail);
    // n is accepted before the limit on the stride is worked out from it.
    if (!xel::accepts_order(report, order) || !xel::accepts_count(report, n) ||
        !xel::accepts_nonzero_stride(report, stride) ||
        !xel::accepts_stride(report, stride, xel::share_of(xel::most_bytes, n), "p (p = %zu)"))
        return;

    xel::sort_record_indices(vec, n, stride, compare, order, ranks);
    xel::invert_permutation(ranks, static_cast<Integer>(n), 0);
    report.success();
}
