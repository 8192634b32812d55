// g08aec: Friedman's two-way analysis of variance by ranks.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Checks the table's dimensions, allocates scratch arrays and lets compare_treatments rank and
// sum, then copies out the statistic and its probability.
void g08aec(Integer k, Integer n, const double x[], Integer tdx, double* fr, double* p, XelError* fail)
{
    const xel::Report report("g08aec", fail);
    if (!report.at_least("n", n, 1) || !report.above("k", k, 1) || !report.spans("tdx", tdx, "n", n)) return;
    double *block, *ranks, *sums;
    Integer* order;
    // Each array has k elements, one for each treatment, so the memory needed does not grow with
    // n.
    const xel::WorkArrays memory(xel::array(block, k), xel::array(ranks, k), xel::array(sums, k), xel::array(order, k));
    if (!memory) return report.out_of_memory();
    const RankAnalysis analysis = compare_treatments(k, n, {x, tdx}, block, order, ranks, sums);
    *fr = analysis.statistic;
    *p = analysis.p;
    report.success();
}
