// m01ctc: sorts records; equal ones keep their order.
#include "frame/records.hpp"
#include "frame/workspace.hpp"

// Works in two passes: the indices are sorted by comparing records that stay put, then
// gather_records moves the records into that order.
void m01ctc(void* vec, size_t n, size_t size, ptrdiff_t stride, Xel_Compare compare, Xel_SortOrder order,
            XelError* fail)
{
    const xel::Report report("m01ctc", fail);
    if (!xel::accepts_order(report, order) || !xel::accepts_records(report, n, size, stride)) return;
    if (n <= 1) return report.success();

    const xel::Workspace<Integer> indices(static_cast<std::ptrdiff_t>(n));
    const xel::SpareRecords spare(size, 1);
    // Both allocations are checked before a record moves, so a failure leaves vec as it was.
    if (!indices || !spare) return report.out_of_memory();

    xel::sort_record_indices(vec, n, stride, compare, order, indices);
    xel::gather_records(vec, n, size, stride, indices, spare.data());
    report.success();
}
