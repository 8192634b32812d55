// m01csc: sorts records.
#include "frame/record_sort.hpp"
#include "frame/records.hpp"

// Sorts the records where they lie through RecordSort, which gets two spare records to work with.
void m01csc(void* vec, size_t n, size_t size, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
            XelError* fail)
{
    const xel::Report report("m01csc", fail);
    if (!xel::accepts_order(report, order) || !xel::accepts_records(report, n, size, stride)) return;
    if (n <= 1) return report.success();

    const xel::SpareRecords spare(size, 2);
    if (!spare) return report.out_of_memory();

    // Descending is ascending from the other end.
    const auto count = static_cast<std::ptrdiff_t>(n);
    // With n = 5 and stride 8, a descending sort starts at byte 32 and steps by -8, so the
    // smallest record ends up there.
    char* const first = static_cast<char*>(vec) + (order == Xel_Descending ? (count - 1) * stride : 0);
    xel::RecordSort(first, size, order == Xel_Descending ? -stride : stride, compare, spare.data()).sort(count, 10);
    report.success();
}
