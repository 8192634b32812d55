// g03ecc: hierarchical clustering of objects from their distances.
#include <algorithm>
#include <limits>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "stats/multivariate/hierarchy.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Works in two stages that share ilow, ihigh and cd: merge_all records the merges there, and
// order_leaves reads them to arrange the objects.
void grow_tree(const xel::Report& report, Xel_LinkageMethod method, Integer n, double d[], Integer ilow[],
               Integer ihigh[], double cd[], Integer iorder[], double dord[])
{
    if (!report.at_least("n", n, 2) ||
        !report.one_of("method", method,
                       {Xel_SingleLink, Xel_CompleteLink, Xel_GroupAverage, Xel_Centroid, Xel_Median, Xel_MinVariance}))
        return;
    // An index equal to the number of pairs means that no bad distance was found.
    if (const std::ptrdiff_t i = first_bad_distance(n, d); i < pairs_of(n))
        return report.error<XE_REALARR>("d", i, d[i], "d[i-1] >= 0, i=1,2,...,n*(n-1)/2");
    const Merges merges{ilow, ihigh, cd};
    const Integer outcome = merge_all(method, n, d, merges);
    // The order of the operands matters: without memory the merges are incomplete and mustn't be
    // ordered. Any other outcome still gets its leaves arranged before it is reported.
    if (outcome == XE_ALLOC_FAIL || !order_leaves(n, merges, iorder, dord)) return report.out_of_memory();
    report.conclude(outcome);
}

}  // namespace

void g03ecc(Xel_LinkageMethod method, Integer n, double d[], Integer ilow[], Integer ihigh[], double cd[],
            Integer iorder[], double dord[], XelError* fail)
{
    grow_tree(xel::Report("g03ecc", fail), method, n, d, ilow, ihigh, cd, iorder, dord);
}

// Methods count from 1.
void g03ecf(Integer method, Integer n, double d[], Integer ilow[], Integer ihigh[], double cd[], Integer iorder[],
            double dord[], Integer /*iwk*/[], Integer* ifail)
{
    const WorkerResult outcome("g03ecf");
    // A number outside 1 to 6 becomes Xel_NoOption, which the check in grow_tree refuses; 1
    // becomes Xel_SingleLink.
    grow_tree(outcome.report(), method < 1 || method > 6 ? Xel_NoOption : Xel_SingleLink - 1 + method, n, d, ilow,
              ihigh, cd, iorder, dord);
    *ifail = outcome.number({{XE_REALARR}, {XE_DENDROGRAM}});
}

double g03ecw(Integer method, double d1, double d2, double d3, Integer ni, Integer nj, Integer nk)
{
    // There is no error argument here, so an unknown method is answered with the largest double.
    if (method < 1 || method > 6) return xel::largest_double;
    return merged_distance(Xel_SingleLink - 1 + method, d1, d2, d3, ni, nj, nk);
}

void g03ecz(Integer n, const Integer ilow[], const Integer ihigh[], const double cd[], Integer iorder[], double dord[],
            Integer /*iwk*/[], Integer* ierr)
{
    *ierr = !order_leaves(n, {ilow, ihigh, cd}, iorder, dord);
}

// The last of the closest pairs. A label of 0 tells that a cluster has gone.
void g03ecx(Integer n, const double d[], const Integer label[], Integer* i, Integer* j, double* dmin)
{
    *i = *j = 0;
    *dmin = std::numeric_limits<double>::infinity();
    // Equal distances replace the earlier pair: if (2,1) and (3,1) tie for the minimum, i = 3 and
    // j = 1 come back. With fewer than two labels left, i and j stay 0.
    for (Integer k = 1; k < n; ++k)
        for (Integer l = 0; l < k; ++l)
            if (label[k] != 0 && label[l] != 0 && d[pair_index(k, l)] <= *dmin) {
                *i = k + 1;
                *j = l + 1;
                *dmin = d[pair_index(k, l)];
            }
}

// Merges clusters i and j, numbered from 1 in either order, into the lower position and updates
// its distances to the others.
void g03ecy(Integer method, Xel_MergeRule rule, Integer n, double d[], Integer label[], Integer size[], Integer i,
            Integer j, double dmin)
{
    const Integer low = std::min(i, j) - 1, high = std::max(i, j) - 1;
    // Puts the larger index first, as the packed triangle requires, and returns a reference so
    // that the loop can assign through it.
    const auto distance = [=](Integer a, Integer b) -> double& {
        return d[pair_index(std::max(a, b), std::min(a, b))];
    };
    // Cleared before the loop, whose label test then skips the cluster that is going.
    label[high] = 0;
    for (Integer k = 0; k < n; ++k)
        if (k != low && label[k] != 0)
            distance(k, low) = rule(method, distance(k, low), distance(k, high), dmin, size[low], size[high], size[k]);
    // Only now, since the rule needs the sizes from before the merge; sizes 2 and 3 become 5 and
    // 0.
    size[low] += size[high];
    size[high] = 0;
}
