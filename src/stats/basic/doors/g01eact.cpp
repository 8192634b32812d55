// g01eac: the tails of the standard normal distribution.
#include "frame/report.hpp"
#include "stats/basic/normal.hpp"
#include "xel/g01.h"

using namespace xel::stats;

double g01eac(Xel_TailProbability tail, double x, XelError* fail)
{
    const xel::Report report("g01eac", fail);
    if (!accepts_any_tail(report, tail)) return 0.0;
    report.success();
    return normal_probability(tail, x);
}
