// Canonical variates, which separate groups best, and canonical correlations between two sets of variables.
#pragma once

#include "stats/regression/observations.hpp"
#include "xel/types.h"

namespace xel::stats {

// Both analyses leave a row of the table for each correlation: itself, its eigenvalue r^2 / (1 - r^2) and the share of
// that; Bartlett's test that the correlations from here on are zero, its degrees of freedom and significance. ncv is
// how many aren't zero. tolerance is for that and for ranks; below the machine precision it stands for the root of
// that.

struct Groups {
    Integer count;
    const Integer* of;  // the group of each observation, from 1
    const Integer* size;
    bool weights_are_variances;  // otherwise each weight stands for so many equal observations
};
struct CanonicalVariates {
    double tolerance;
    MatrixView<double> table, means, loadings;
    Integer *ncv, *rank;
};
// Finds the canonical variates of groups. Returns XE_NOERROR, XE_ALLOC_FAIL, XE_SVD_NOT_CONV, XE_RANK_ZERO, XE_GROUPS,
// XE_CANON_CORR_1 or XE_INTERNAL_ERROR.
Integer find_variates(const Observations& data, const Groups& groups, const CanonicalVariates& result);

struct CanonicalCorrelations {
    double tolerance;
    MatrixView<double> table, x_loadings, y_loadings;
    Integer *ncv, *ranks;  // of both sets
};
// The two sets are selections from the same observations. Returns as above, but XE_MAT_RANK_ZERO.
Integer find_correlations(const Observations& x, const Observations& y, const CanonicalCorrelations& result);

// The correlations for centred data, n by p and n by q, and variates of any length. The table receives the correlations
// alone.
Integer correlate_centred(Integer n, Integer p, Integer q, const double x[], const double y[], double length,
                          const CanonicalCorrelations& result);

// Fills in the table for the correlations in its first column, of which those from ncv on count as 0. count is the
// number of observations; rank and other are the dimensions of both sides. Returns XE_NOERROR, XE_CANON_CORR_1 or
// XE_INTERNAL_ERROR.
Integer test_correlations(const MatrixView<double>& table, double count, Integer ncv, Integer rows, Integer rank,
                          Integer other);

}  // namespace xel::stats
