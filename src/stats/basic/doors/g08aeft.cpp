// g08aef_f: Friedman's two-way analysis of variance by ranks.
#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Serves callers who bring their own w1 and w2, which take the places of ranks and sums in g08aec,
// so only block and order are allocated here.
void g08aef_f(const double x[], Integer ix, Integer k, Integer n, double w1[], double w2[], double* fr, double* p,
              Integer* ifail)
{
    const xel::IfailReport report("G08AEF", ifail);
    if (n < 1) return report.error(1);
    // Tested before k, so k = 1 with ix = 0 gives error 2, not 3.
    if (ix < k) return report.error(2);
    if (k < 2) return report.error(3);
    double* block;
    Integer* order;
    const xel::WorkArrays memory(xel::array(block, k), xel::array(order, k));
    if (!memory) return report.error(4);
    const RankAnalysis analysis = compare_treatments(k, n, {x, 1, ix}, block, order, w1, w2);
    *fr = analysis.statistic;
    *p = analysis.p;
    report.success();
}
