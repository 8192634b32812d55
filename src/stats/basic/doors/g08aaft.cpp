// g08aaf_f: the sign test.
#include "frame/ifail.hpp"
#include "stats/basic/sign_count.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Runs the sign test through count_signs and reports by ifail: code 1 for an empty sample, code 2
// when every pair ties.
void g08aaf_f(const double x[], const double y[], Integer n, Integer* s, Integer* non_tied, double* p, Integer* ifail)
{
    const xel::IfailReport report("G08AAF", ifail);
    if (n < 1) return report.error(1);
    const SignCount signs = count_signs(n, x, y);
    *s = signs.below;
    *non_tied = signs.untied;
    // The counts are already stored, but p is not.
    if (signs.untied == 0) return report.error(2);
    *p = signs.probability();
    report.success();
}
