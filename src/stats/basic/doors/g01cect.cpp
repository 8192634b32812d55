// g01cec: the deviate of the standard normal distribution.
#include "frame/report.hpp"
#include "stats/basic/normal.hpp"
#include "xel/g01.h"

using namespace xel::stats;

double g01cec(double p, XelError* fail)
{
    const xel::Report report("g01cec", fail);
    if (!report.above("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0")) return 0.0;
    report.success();
    return normal_deviate(p);
}
