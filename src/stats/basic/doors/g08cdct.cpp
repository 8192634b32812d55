// g08cdc: the test of Kolmogorov and Smirnov for two samples.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/empirical_distance.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Compares two samples by the distance between their empirical distributions. Each sample gets a
// scratch array of its own size, so neither x nor y is changed.
void g08cdc(Integer n1, const double x[], Integer n2, const double y[], Xel_TestStatistics dtype, double* d, double* z,
            double* p, XelError* fail)
{
    const xel::Report report("g08cdc", fail);
    if (!report.at_least("n1", n1, 1) || !report.at_least("n2", n2, 1) ||
        !report.one_of("dtype", dtype, {Xel_TestStatisticsDAbs, Xel_TestStatisticsDPos, Xel_TestStatisticsDNeg}))
        return;
    double *sorted1, *sorted2;
    const xel::WorkArrays memory(xel::array(sorted1, n1), xel::array(sorted2, n2));
    if (!memory) return report.out_of_memory();
    DistanceTest test;
    // The results are copied whatever the code, so the caller has them even when conclude reports
    // a failure.
    const Integer code = test_two_samples(n1, x, n2, y, dtype, sorted1, sorted2, test);
    *d = test.d;
    *z = test.z;
    *p = test.p;
    report.conclude(code);
}
