// g08afc: the test of Kruskal and Wallis.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Runs the test on k samples of sizes l[i], stored together in x. fault_of_samples vets the sizes
// and data before anything is allocated, and compare_samples then ranks and compares.
void g08afc(Integer k, const Integer l[], const double x[], Integer lx, double* h, double* p, XelError* fail)
{
    const xel::Report report("g08afc", fail);
    if (!report.at_least("k", k, 2)) return;
    // The code picks the message; k comes first because it is the number of sizes to read.
    const Integer fault = fault_of_samples(k, l, lx, x);
    if (fault == XE_ARRAY_CONS) return report.error<XE_ARRAY_CONS>("l", "l[i-1] > 0, for i=1,2,..,k");
    if (fault == XE_INT) return report.error<XE_INT>("lx", lx, "lx = sumof l[i-1], for i=1,2,...,k");
    if (fault == XE_X_IDEN) return report.error<XE_X_IDEN>();
    double* ranks;
    Integer* order;
    // Both arrays cover all lx observations, not one sample.
    const xel::WorkArrays memory(xel::array(ranks, lx), xel::array(order, lx));
    if (!memory) return report.out_of_memory();
    const RankAnalysis analysis = compare_samples(k, l, lx, x, order, ranks);
    *h = analysis.statistic;
    *p = analysis.p;
    report.success();
}
