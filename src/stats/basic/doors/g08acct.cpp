// g08acc: the median test for two samples.
#include <algorithm>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Runs the median test on two separate samples by pooling them, x first and y behind it, in
// scratch memory for compare_medians. The results are written only after the sizes and the
// allocation have passed.
void g08acc(Integer n1, const double x[], Integer n2, const double y[], Integer* i1, Integer* i2, double* p,
            XelError* fail)
{
    const xel::Report report("g08acc", fail);
    if (!report.at_least("n1", n1, 1) || !report.at_least("n2", n2, 1)) return;
    // Widened before adding, since the sum of two Integers may not fit one.
    const std::ptrdiff_t total = std::ptrdiff_t{n1} + n2;
    double *pooled, *ranks;
    Integer* order;
    const xel::WorkArrays memory(xel::array(pooled, total), xel::array(ranks, total), xel::array(order, total));
    // The cast to Integer below relies on this limit.
    if (!memory || total > INT32_MAX) return report.out_of_memory();
    std::copy_n(y, n2, std::copy_n(x, n1, pooled));
    const MedianTest test = compare_medians(n1, static_cast<Integer>(total), pooled, order, ranks);
    *i1 = test.below1;
    *i2 = test.below2;
    *p = test.p;
    report.success();
}
