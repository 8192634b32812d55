// g08acf_f: the median test for two samples.
#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Runs the median test on a sample that arrives already pooled, its first n1 values forming the
// first sample. Only the index array is allocated, as w serves for the ranks.
void g08acf_f(const double x[], Integer n, Integer n1, double w[], Integer* i1, Integer* i2, double* p, Integer* ifail)
{
    const xel::IfailReport report("G08ACF", ifail);
    if (n < 2) return report.error(1);
    // n1 = n would leave the second sample empty.
    if (n1 < 1 || n1 >= n) return report.error(2);
    const xel::Workspace<Integer> order(n);
    if (!order) return report.error(3);
    const MedianTest test = compare_medians(n1, n, x, order, w);
    *i1 = test.below1;
    *i2 = test.below2;
    *p = test.p;
    report.success();
}
