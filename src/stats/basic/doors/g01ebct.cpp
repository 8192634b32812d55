// g01ebc: the tails of Student's t distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Computes the tails of Student's t for df of at least 1, then picks the requested one, for which
// the value of t is needed too.
double g01ebc(Xel_TailProbability tail, double t, double df, XelError* fail)
{
    const xel::Report report("g01ebc", fail);
    if (!accepts_any_tail(report, tail) || !report.at_least("df", df, 1.0, "1.0")) return 0.0;
    report.success();
    return probability(student_tails(t, df), tail, t);
}
