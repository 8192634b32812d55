// g08amc: the test of Mann and Whitney.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Pools the samples, always computes the normal approximation, and replaces its probability by the
// exact one on request. The score z comes from the approximation in both cases.
void g08amc(Integer n1, const double x[], Integer n2, const double y[], Xel_TailProbability tail, Xel_CompProb exact,
            double* u, double* z, double* p, XelError* fail)
{
    const xel::Report report("g08amc", fail);
    if (!report.at_least("n1", n1, 1) || !report.at_least("n2", n2, 1) ||
        !report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail, Xel_TwoTail}) ||
        !report.one_of("exact", exact, {Xel_CompProbExact, Xel_CompProbApprox}))
        return;
    const std::ptrdiff_t total = std::ptrdiff_t{n1} + n2;
    double *pooled, *ranks;
    Integer* order;
    const xel::WorkArrays memory(xel::array(pooled, total), xel::array(ranks, total), xel::array(order, total));
    // Guards the narrowing of total in the call to compare_locations.
    if (!memory || total > INT32_MAX) return report.out_of_memory();
    std::copy_n(y, n2, std::copy_n(x, n1, pooled));
    RankSumTest test;
    bool ties = false;
    const Integer code = compare_locations(n1, static_cast<Integer>(total), pooled, tail, order, ranks, test, ties);
    *u = test.sum;
    // u is already stored at this point, but z and p are not.
    if (code != XE_NOERROR) return report.error(code);
    *z = test.score;
    *p = test.p;
    if (exact == Xel_CompProbExact) {
        if (!(*u >= 0.0)) return report.error<XE_MANN_WHITNEY_STAT>("u", *u, "*u >= 0");
        // A doubled rank can reach 2 * total, which must fit an Integer. Only ties need the
        // doubled ranks, and they overwrite order, each index being read before it is replaced.
        if (ties && total > INT32_MAX / 2) return report.out_of_memory();
        // The doubled ranks in ascending order, each in the place of the observation that has it.
        for (std::ptrdiff_t k = 0; ties && k < total; ++k) order[k] = static_cast<Integer>(2.0 * ranks[order[k]]);
        *p = exact_probability(n1, n2, tail, *u, ties ? order : nullptr);
        // NaN from the exact calculation is reported as lack of memory.
        if (std::isnan(*p)) return report.out_of_memory();
    }
    report.success();
}
