// g08aff_f: the test of Kruskal and Wallis.
#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Runs the same test as g08afc, with the caller's w as the array of ranks and numbered errors in
// place of codes.
void g08aff_f(const double x[], Integer lx, const Integer l[], Integer k, double w[], double* h, double* p,
              Integer* ifail)
{
    const xel::IfailReport report("G08AFF", ifail);
    if (k < 2) return report.error(1);
    const Integer fault = fault_of_samples(k, l, lx, x);
    // Bad sizes give 2, a total that disagrees with lx gives 3, and every other fault gives 4.
    if (fault != XE_NOERROR) return report.error(fault == XE_ARRAY_CONS ? 2 : fault == XE_INT ? 3 : 4);
    const xel::Workspace<Integer> order(lx);
    if (!order) return report.error(5);
    const RankAnalysis analysis = compare_samples(k, l, lx, x, order, w);
    *h = analysis.statistic;
    *p = analysis.p;
    report.success();
}
