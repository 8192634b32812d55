// g08agc: Wilcoxon's signed-rank test.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/rank_tests.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Tests the differences of a sample from xme by signed ranks. The options are checked first, then
// test_signed_ranks works in three scratch arrays of n elements.
void g08agc(Integer n, const double x[], double xme, Xel_TailProbability tail, Xel_IncSignZeros zeros, double* w,
            double* z, double* p, Integer* nnz, XelError* fail)
{
    const xel::Report report("g08agc", fail);
    if (!report.at_least("n", n, 1) || !report.one_of("tail", tail, {Xel_LowerTail, Xel_UpperTail, Xel_TwoTail}) ||
        !report.one_of("zeros", zeros, {Xel_IncSignZerosY, Xel_IncSignZerosN}))
        return;
    double *sizes, *ranks;
    Integer* order;
    const xel::WorkArrays memory(xel::array(sizes, n), xel::array(ranks, n), xel::array(order, n));
    if (!memory) return report.out_of_memory();
    RankSumTest test;
    // *nnz is handed over directly, while the sum, score and probability go through test.
    const Integer code =
        test_signed_ranks(n, x, xme, tail, zeros == Xel_IncSignZerosY, sizes, order, ranks, test, *nnz);
    // Returning here leaves w, z and p as they were.
    if (code != XE_NOERROR) return report.error(code);
    *w = test.sum;
    *z = test.score;
    *p = test.p;
    report.success();
}
