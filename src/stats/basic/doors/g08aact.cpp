// g08aac: the sign test.
#include "frame/report.hpp"
#include "stats/basic/sign_count.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Counts the signs of paired differences with count_signs and takes the probability from the
// untied pairs.
void g08aac(Integer n, const double x[], const double y[], Integer* s, double* p, Integer* non_tied, XelError* fail)
{
    const xel::Report report("g08aac", fail);
    if (!report.at_least("n", n, 1)) return;
    const SignCount signs = count_signs(n, x, y);
    *s = signs.below;
    *non_tied = signs.untied;
    // With no untied pair p is left unset, though s and non_tied are already written.
    if (signs.untied == 0) return report.error<XE_G08AA_NON_TIED>();
    *p = signs.probability();
    report.success();
}
