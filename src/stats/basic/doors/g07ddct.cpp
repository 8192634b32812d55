// g07ddc: trimmed and Winsorized means.
#include "frame/report.hpp"
#include "stats/basic/null_distribution.hpp"
#include "stats/basic/robust_location.hpp"
#include "xel/g07.h"

using namespace xel::stats;

// Computes trimmed and Winsorized means with their variances from a sorted copy. The count k comes
// from alpha * n but is held to (n - 1) / 2, which is 4 for n = 10, so some middle values remain.
void g07ddc(Integer n, const double x[], double alpha, double* tmean, double* wmean, double* tvar, double* wvar,
            Integer* k, double sorted[], XelError* fail)
{
    const xel::Report report("g07ddc", fail);
    if (!report.at_least("n", n, 2) || !report.at_least("alpha", alpha, 0.0, "0.0") ||
        !report.below("alpha", alpha, 0.5, "0.5"))
        return;
    // Leaves x untouched; trimmed_means works on the ordered copy.
    std::copy_n(x, n, sorted);
    xel::sort_doubles(sorted, sorted + n);
    *k = std::min(static_cast<Integer>(whole_count(alpha * n)), (n - 1) / 2);  // rounding may reach one half
    const TrimmedMeans means = trimmed_means(n, sorted, *k);
    *tmean = means.trimmed;
    *wmean = means.winsorized;
    *tvar = means.trimmed_variance;
    *wvar = means.winsorized_variance;
    report.success();
}
