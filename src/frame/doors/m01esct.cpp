// m01esc: rearranges records.
#include "frame/records.hpp"

// Puts the records into the order that indices gives, counted from 0, by way of one spare record.
void m01esc(void* vec, size_t n, size_t size, ptrdiff_t stride, Integer indices[], XelError* fail)
{
    const xel::Report report("m01esc", fail);
    if (!xel::accepts_records(report, n, size, stride)) return;
    if (n == 0) return report.success();

    const xel::SpareRecords spare(size, 1);
    if (!spare) return report.out_of_memory();
    // Checked before a record moves, so that a bad index leaves vec untouched.
    if (!xel::is_permutation(indices, static_cast<Integer>(n), 0)) return report.error<XE_BAD_RANK>("indices");

    xel::gather_records(vec, n, size, stride, indices, spare.data());
    report.success();
}
