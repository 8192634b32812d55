// g07dac: the median and the median absolute deviation.
#include "frame/report.hpp"
#include "stats/basic/robust_functions.hpp"
#include "xel/g07.h"

using namespace xel::stats;

// Gives the median, the median absolute deviation and a scale estimate, that deviation over
// upper_quartile. A NaN deviation makes the median NaN too.
void g07dac(Integer n, const double x[], double sorted[], double* median, double* mad, double* sd, XelError* fail)
{
    const xel::Report report("g07dac", fail);
    // At least two values are needed.
    if (!report.above("n", n, 1)) return;
    const MedianAndDeviation found = median_and_deviation(n, x, sorted);
    *median = std::isnan(found.deviation) ? NAN : found.median;
    *mad = found.deviation;
    *sd = found.deviation / upper_quartile;
    report.success();
}
