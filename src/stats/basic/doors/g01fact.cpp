// g01fac: the deviate for a tail of the standard normal distribution.
#include "frame/report.hpp"
#include "stats/basic/normal.hpp"
#include "xel/g01.h"

using namespace xel::stats;

double g01fac(Xel_TailProbability tail, double p, XelError* fail)
{
    const xel::Report report("g01fac", fail);
    if (!report.above("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") || !accepts_any_tail(report, tail))
        return 0.0;
    const SymmetricLevel level = symmetric_level(tail, p);
    report.success();
    return level.place(normal_deviate(level));
}
