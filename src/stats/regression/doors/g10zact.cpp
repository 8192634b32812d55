// g10zac: observations sorted by x, and one for each x.
#include <algorithm>

#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/merged_ties.hpp"
#include "xel/g10.h"

using namespace xel::stats;

// Passes the observations to merge_ties, which fills xu, yu and wu and returns how many distinct
// entries they hold, stored in nu. Null weights are accepted and skip both checks on weights.
void g10zac(Integer n, const double x[], const double y[], const double weights[], Integer* nu, double xu[],
            double yu[], double wu[], double* rss, XelError* fail)
{
    const xel::Report report("g10zac", fail);
    if (!report.at_least("n", n, 1)) return;
    // first_negative returns n when it finds nothing, which is why i < n means a fault.
    if (const Integer i = first_negative(n, weights); i < n)
        return report.error<XE_REAL_ARRAY_CONS>("weights", i, weights[i], "weights[i] >= 0, for i = 0,1,..n-1");
    // Weights that are all zero would leave nothing to average by.
    if (weights != nullptr && std::all_of(weights, weights + n, [](double w) { return w == 0.0; }))
        return report.error<XE_ARRAY_CONS>("weights", "at least one element of weights must be > 0");
    const xel::Workspace<Integer> order(n);
    if (!order) return report.out_of_memory();

    *nu = merge_ties({n, x, y, weights}, order, xu, yu, wu, *rss);
    report.success();
}
