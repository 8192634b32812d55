// Discriminant analysis: covariances within groups, distances from their means, and the group that an observation comes
// from.
//
// Covariances stand as upper triangular factors R, R'R = S, packed column by column: that of all groups together first,
// then each group's own.
#pragma once

#include "stats/regression/observations.hpp"
#include "xel/types.h"

namespace xel::stats {

constexpr std::ptrdiff_t packed_length(std::ptrdiff_t n) { return n * (n + 1) / 2; }

struct GroupCovariances {
    Integer groups;
    const Integer *of, *sizes;  // the group of each observation, from 1, and how many each has
    const double* weights;      // of each group
    MatrixView<double> means;
    double *factors, *log_determinants;
};
// The first factor without full rank, or -1. Its log-determinant is minus infinity.
struct CovarianceOutcome {
    Integer code;  // XE_NOERROR, XE_ALLOC_FAIL
    Integer singular;
    double pooled_log_determinant;
};
CovarianceOutcome find_group_covariances(const Observations& data, const GroupCovariances& result);

// Two upper triangles of order p stand one above the other: rotations turn them into one, in the place of r, and leave
// zeros in the place of other.
void merge_triangles(Integer p, const MatrixView<double>& r, const MatrixView<double>& other);

// The first factor with a zero on its diagonal among those from first to last, or last + 1.
Integer first_singular(Integer variables, const double factors[], Integer first, Integer last);

// The squared distance (x - mean)' S^-1 (x - mean); work has an element for each variable.
double mahalanobis(Integer variables, const double factor[], const double x[], const double mean[], double work[]);

// The distances of n observations from ng means, with each group's own covariances or those of all together. Returns
// false without memory.
bool distances_from_means(const Observations& data, Integer ng, const MatrixView<const double>& means,
                          const double factors[], bool equal, const MatrixView<double>& distances);

}  // namespace xel::stats
