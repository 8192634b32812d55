// m01zac: inverts a permutation, which turns ranks into indices.
#include "frame/permutation.hpp"
#include "frame/records.hpp"

void m01zac(Integer ranks[], size_t n, XelError* fail)
{
    const xel::Report report("m01zac", fail);
    if (!xel::accepts_count(report, n)) return;
    const auto count = static_cast<Integer>(n);
    if (!xel::is_permutation(ranks, count, 0)) return report.error<XE_BAD_RANK>("rank");

    xel::invert_permutation(ranks, count, 0);
    report.success();
}
