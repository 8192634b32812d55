// Hierarchical clustering: the two closest clusters merge until one is left.
#pragma once

#include "stats/multivariate/packed_distances.hpp"
#include "xel/types.h"

namespace xel::stats {

// The merges in their order, n - 1 of each: the lowest objects of the two clusters, from 1, and their distance.
struct Merges {
    Integer *low, *high;
    double* distance;
};
struct KnownMerges {
    const Integer *low, *high;
    const double* distance;

    KnownMerges(const Integer low[], const Integer high[], const double distance[])
        : low(low), high(high), distance(distance)
    {
    }
    KnownMerges(const Merges& merges) : KnownMerges(merges.low, merges.high, merges.distance) {}
};

// Clusters i and j of so many objects have merged at the distance `between`, and were as far as di and dj from a third
// one, k: its distance from them now.
double merged_distance(Xel_LinkageMethod method, double di, double dj, double between, double ni, double nj, double nk);

// Merges all objects; d becomes the distances of the clusters. Of equal distances the last one in d is taken. Returns
// XE_NOERROR, XE_ALLOC_FAIL, or XE_DENDROGRAM if the distances of the merges decrease anywhere.
Integer merge_all(Xel_LinkageMethod method, std::ptrdiff_t n, double d[], const Merges& merges);

// The order of the objects in a drawing of the tree without crossings, from 1, and the height of the link between each
// and the next; the last height is the tree's. Returns false without memory.
bool order_leaves(std::ptrdiff_t n, const KnownMerges& merges, Integer order[], double height[]);

}  // namespace xel::stats
