// g08cbc: the test of Kolmogorov and Smirnov for one sample.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/empirical_distance.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Compares a sample with a named distribution whose parameters are supplied or estimated.
// test_distribution does the work on a scratch array of n values, so x stays unchanged.
void g08cbc(Integer n, const double x[], Xel_Distributions dist, double par[], Xel_ParaEstimation estima,
            Xel_TestStatistics dtype, double* d, double* z, double* p, XelError* fail)
{
    const xel::Report report("g08cbc", fail);
    if (!report.at_least("n", n, 3) ||
        !report.one_of("dist", dist,
                       {Xel_Uniform, Xel_Normal, Xel_Gamma, Xel_Beta, Xel_Binomial, Xel_Exponential, Xel_Poisson}) ||
        !report.one_of("estima", estima, {Xel_ParaSupplied, Xel_ParaEstimated}) ||
        !report.one_of("dtype", dtype, {Xel_TestStatisticsDAbs, Xel_TestStatisticsDPos, Xel_TestStatisticsDNeg}))
        return;
    const xel::Workspace<double> sorted(n);
    if (!sorted) return report.out_of_memory();
    DistanceTest test;
    // par is passed on as a writable array, unlike x, so callers should not count on it keeping
    // its contents.
    const Integer code = test_distribution(n, x, dist, par, estima == Xel_ParaEstimated, dtype, sorted, test);
    // d, z and p are written only when the test succeeds.
    if (code != XE_NOERROR) return report.error(code);
    *d = test.d;
    *z = test.z;
    *p = test.p;
    report.success();
}
