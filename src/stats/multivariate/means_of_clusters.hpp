// k-means clustering by transfers of single observations: Hartigan and Wong, Applied Statistics 28 (1979), 100-108.
#pragma once

#include "stats/regression/observations.hpp"

namespace xel::stats {

struct MeansOfClusters {
    Integer k;
    MatrixView<double> centres;  // on entry where to start
    Integer* cluster;            // of each observation, from 1; an observation of weight 0 keeps what is there
    Integer* size;
    double *sum_of_squares, *weight;  // of each cluster
};

// Finds clusters, beginning with the given centres. Returns XE_NOERROR, XE_ALLOC_FAIL, XE_CLUSTER_EMPTY if no
// observation is closest to a centre, or XE_TOO_MANY.
Integer find_clusters(const Observations& data, Integer rounds, const MeansOfClusters& clusters);

}  // namespace xel::stats
