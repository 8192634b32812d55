// g03ejc: the clusters that a tree has at a distance, or so many of them.
#include <algorithm>
#include <numeric>

#include "frame/report.hpp"
#include "stats/basic/units.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

namespace {

// The heights of the tree are those of the merges.
bool belong_together(Integer n, const double cd[], const double dord[])
{
    // The last merge is the highest and joins two parts. The object that ends the first part and
    // the one that ends the second both carry its height, so it must be found at the end and once
    // more before it. For cd = {1, 2}, dord may be {1, 2, 2} or {2, 1, 2}.
    return dord[n - 1] == cd[n - 2] && *std::max_element(dord, dord + n - 1) == cd[n - 2];
}

// Takes k as 1 or n. The level is compared first, so k is named only when dlevel lies from cd[0]
// up to, but not including, cd[n-2].
void report_trivial(const xel::Report& report, Integer n, const double cd[], Integer k, double dlevel)
{
    if (dlevel >= cd[n - 2]) report.warning<XW_REAL_REALARR>("dlevel", dlevel, "cd", n - 2, cd[n - 2]);
    else if (dlevel < cd[0]) report.warning<XW_REAL_REALARR>("dlevel", dlevel, "cd", 0, cd[0]);
    else if (k == 1) report.warning<XW_INT>("k", 1);
    else report.warning<XW_2_INT>("k", k, "n", n);
}

void cut_tree(const xel::Report& report, Integer n, const double cd[], const Integer iorder[], const double dord[],
              Integer* k, double* dlevel, Integer iclass[])
{
    if (!report.at_least("n", n, 2)) return;
    if (*k > n) return report.error<XE_2_INT_ARG_GT>("k", *k, "n", n, "*k", "n");
    // A k below 1 means that dlevel decides. The negated test refuses NaN as well.
    if (*k < 1 && !(*dlevel > 0.0))
        return report.error<XE_REAL_INT>("dlevel", *dlevel, "*k", *k, "*k <= 0 && *dlevel > 0.0");
    // The binary search below needs ascending distances; equal ones are allowed.
    for (Integer i = 1; i < n - 1; ++i)
        if (!(cd[i] >= cd[i - 1])) return report.error<XE_NOT_INCREASING>("cd", "cd", i, cd[i], "cd", i - 1, cd[i - 1]);
    if (!belong_together(n, cd, dord)) return report.error<XE_INCOMP_ARRAYS>("cd", "dord");
    // These values index iclass further down, so a bad one would write outside it.
    for (Integer p = 0; p < n; ++p)
        if (iorder[p] < 1 || iorder[p] > n)
            return report.error<XE_INTARR_INT>("iorder", p, iorder[p], "n", n, "1 <= iorder[i-1] <= n, i=1,2,...,n");

    // The merges up to dlevel are done.
    const auto merges_until = [&](double level) { return std::upper_bound(cd, cd + n - 1, level) - cd; };
    const Integer wanted = *k;
    // Raised slightly, so that a merge at dlevel itself counts as done despite rounding errors.
    double level = wanted < 1 ? *dlevel * (1.0 + xel::stats::relative_blur) : *dlevel;
    // Each merge leaves one cluster fewer: with n = 5, cd = {1, 2, 2, 4} and dlevel 2, three
    // merges leave 2 clusters.
    if (wanted < 1) *k = static_cast<Integer>(n - merges_until(level));
    // These cases need no walk along the tree, and k = n must not reach the lookup below, where
    // its index would be -1.
    if (*k == 1 || *k == n) {
        if (*k == 1) std::fill_n(iclass, n, 1);
        else std::iota(iclass, iclass + n, 1);
        return report_trivial(report, n, cd, *k, level);
    }
    // The level is that of the last merge needed. For cd = {1, 2, 2, 4} and k = 3 it is cd[1] = 2,
    // but the third merge has this distance too, so k becomes 2 and XE_CLUSTER follows, with
    // iclass filled for 2 clusters.
    if (wanted >= 1) {
        *dlevel = level = cd[n - *k - 1];
        *k = static_cast<Integer>(n - merges_until(level));  // fewer if later ones have the same distance
    }
    Integer cluster = 1;
    // Object 1 is taken to stand first in the order; iorder[0] isn't used for this.
    iclass[0] = 1;
    for (Integer p = 1; p < n; ++p) {
        // A height above the level separates an object from the next one, which then starts a new
        // cluster.
        cluster += dord[p - 1] > level;
        iclass[iorder[p] - 1] = cluster;
    }
    if (wanted >= 1 && *k < wanted) report.error<XE_CLUSTER>(*k);
    else report.success();
}

}  // namespace

void g03ejc(Integer n, const double cd[], const Integer iorder[], const double dord[], Integer* k, double* dlevel,
            Integer iclass[], XelError* fail)
{
    cut_tree(xel::Report("g03ejc", fail), n, cd, iorder, dord, k, dlevel, iclass);
}

void g03ejf(Integer n, const double cd[], const Integer iorder[], const double dord[], Integer* k, double* dlevel,
            Integer iclass[], Integer* ifail)
{
    const xel::stats::WorkerResult outcome("g03ejf");
    cut_tree(outcome.report(), n, cd, iorder, dord, k, dlevel, iclass);
    *ifail = outcome.number(
        {{XE_NOT_INCREASING, XE_INCOMP_ARRAYS, XE_INTARR_INT}, {XW_INT, XW_2_INT, XW_REAL_REALARR}, {XE_CLUSTER}});
}
