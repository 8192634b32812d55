// g08ahf_f: the test of Mann and Whitney, with the probability of the normal distribution.
#include <algorithm>

#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Pools both samples in the caller's wrk and gets the statistic, its normal score and its
// probability from compare_locations. wrk and ranks are both used for all n1 + n2 observations.
void g08ahf_f(Integer n1, const double x[], Integer n2, const double y[], const char* tail, double* u, double* z,
              double* p, Boolean* ties, double ranks[], double wrk[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G08AHF", ifail);
    if (n1 < 1 || n2 < 1) return report.error(1, " ** On entry, N1.lt.1 or N2.lt.1, N1 = %16ld , N2 = %16ld", n1, n2);
    const Xel_TailProbability wanted = rank_tail_of_letter(tail);
    if (wanted == Xel_NoOption) return report.error(2, " ** On entry, TAIL is not valid: TAIL = %1.1s", tail);
    const std::ptrdiff_t total = std::ptrdiff_t{n1} + n2;
    const xel::Workspace<Integer> order(total);
    // A total beyond INT32_MAX is reported like a failed allocation, before it is narrowed.
    if (!order || total > INT32_MAX) return report.error(4);
    // The inner copy returns the place after x, where y begins: with n1 = 2, y starts at wrk[2].
    std::copy_n(y, n2, std::copy_n(x, n1, wrk));
    RankSumTest test;
    bool equal = false;
    const Integer code = compare_locations(n1, static_cast<Integer>(total), wrk, wanted, order, ranks, test, equal);
    *u = test.sum;
    *ties = equal;
    // By now u and ties are set even on failure; z and p are not.
    if (code != XE_NOERROR) return report.error(3, " ** Variance of the sample = %13.5e", 0.0);
    *z = test.score;
    *p = test.p;
    report.success();
}
