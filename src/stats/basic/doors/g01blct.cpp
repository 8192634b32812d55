// g01blc: the hypergeometric distribution.
#include "frame/report.hpp"
#include "stats/basic/counts.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Validates the four counts against one another, then takes the tails from the four-cell table,
// unless the margins leave k a single possible value.
void g01blc(Integer n, Integer l, Integer m, Integer k, double* prob_le, double* prob_gt, double* prob_eq,
            XelError* fail)
{
    const xel::Report report("g01blc", fail);
    const auto at_most = [&](const char* name, Integer value, const char* bound_name, Integer bound) {
        if (value > bound) report.error<XE_2_INT_ARG_GT>(name, value, bound_name, bound, name, bound_name);
        return value <= bound;
    };
    if (!report.at_least("n", n, 0) || !report.at_least("l", l, 0) || !at_most("l", l, "n", n) ||
        !report.at_least("m", m, 0) || !at_most("m", m, "n", n) || !report.at_least("k", k, 0) ||
        !at_most("k", k, "l", l) || !at_most("k", k, "m", m))
        return;
    // Cases in neither group: n = 10, l = 6, m = 7, k = 2 leaves -1, since k must be at least 3.
    const Integer neither = n - l - (m - k);
    if (neither < 0) return report.error<XE_4_INT_ARG_CONS>("k", k, "l", l, "m", m, "n", n, "k >= l + m - n");

    const auto real = [](Integer count) { return static_cast<double>(count); };
    const double size = real(n);
    // An empty or full margin fixes k, so its probability is 1. This also covers n = 0 and n = 1,
    // which keeps the variance below from dividing by zero.
    const bool one_value = l == 0 || m == 0 || l == n || m == n;  // for k
    if (!one_value && real(l) * (real(m) / (size - 1.0)) * (real(n - l) / size) * (real(n - m) / size) > 1e6)
        return report.error<XE_VARIANCE_TOO_LARGE>("(l*m)(n-l)*(n-m)/n*n*(n-1)");
    const CountTails tails = one_value ? CountTails{{1.0, 0.0}, 1.0}
                                       : hypergeometric_tails({real(k), real(l - k), real(m - k), real(neither)});
    *prob_le = tails.lower;
    *prob_gt = tails.upper;
    *prob_eq = tails.at;
    report.success();
}
