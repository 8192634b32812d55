// m01fsc: looks for a key in a sorted vector of records.
#include "frame/records.hpp"

Boolean m01fsc(const void* key, const void* vec, size_t n, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
               Xel_FirstLast final, void** match, XelError* fail)
{
    const xel::Report report("m01fsc", fail);
    if (!xel::accepts_order(report, order) || !report.one_of("final", final, {Xel_First, Xel_Last}) ||
        !xel::accepts_count(report, n) || !xel::accepts_nonzero_stride(report, stride) ||
        !xel::accepts_stride(report, stride, xel::share_of(xel::most_bytes / 2, n)))
        return FALSE;

    const auto at = [=](std::ptrdiff_t i) { return const_cast<char*>(static_cast<const char*>(vec)) + i * stride; };
    // Bisection for the number of records that stand before the key; equal ones do when the last is wanted.
    std::ptrdiff_t before = 0, end = static_cast<std::ptrdiff_t>(n);
    bool found = false;
    while (before < end) {
        const std::ptrdiff_t middle = before + (end - before) / 2;
        const Integer outcome = compare(key, at(middle));
        if (outcome == 0) found = true;
        const bool after = outcome == 0 ? final == Xel_Last : (outcome > 0) == (order == Xel_Ascending);
        if (after) before = middle + 1;
        else end = middle;
    }

    if (final == Xel_First) *match = before < static_cast<std::ptrdiff_t>(n) ? at(before) : nullptr;
    else *match = before > 0 ? at(before - 1) : nullptr;
    if (found) report.success();
    return found;
}
