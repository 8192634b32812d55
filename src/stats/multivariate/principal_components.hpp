// Principal components from the singular values of the data, so that no digits are lost in their squares.
#pragma once

#include "stats/regression/observations.hpp"
#include "xel/types.h"

namespace xel::stats {

struct PrincipalComponents {
    Xel_PcaMatrix matrix;
    Xel_PcaScores scaling;
    double* scales;  // of the variables: read for Xel_MatStandardised, found for Xel_MatCorrelation
    // A row for each component: eigenvalue, its share, the shares so far; the test that the eigenvalues from here on
    // are equal, its degrees of freedom and significance.
    MatrixView<double> table;
    MatrixView<double> loadings, scores;
};

// Finds the components. Returns XE_NOERROR, XE_ALLOC_FAIL, XE_SVD_NOT_CONV, XE_ZERO_EIGVALS, or XE_INTERNAL_ERROR if a
// significance can't be found or squares are beyond the range.
Integer find_components(const Observations& data, double sum_of_weights, const PrincipalComponents& result);

}  // namespace xel::stats
