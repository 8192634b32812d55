// g01fbc: the deviate for a tail of Student's t distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Converts the tail probability to a symmetric level, solves for the deviate there and places it
// back on the side asked for.
double g01fbc(Xel_TailProbability tail, double p, double df, XelError* fail)
{
    const xel::Report report("g01fbc", fail);
    if (!report.above("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") ||
        !report.at_least("df", df, 1.0, "1.0") || !accepts_any_tail(report, tail))
        return 0.0;

    const SymmetricLevel level = symmetric_level(tail, p);
    const Deviate t = student_deviate(level, df);
    // Both outcomes are reported, yet the value found is still returned; only argument faults give
    // 0.
    if (t.outcome == Deviate::out_of_range) report.error<XE_SOL_CLOSE_TO_ZERO>();
    else if (t.outcome == Deviate::not_converged) report.error<XE_SOL_NOT_CONV>();
    else report.success();
    return level.place(t.value);
}
