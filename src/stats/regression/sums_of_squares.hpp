// Means, sums of squares and cross-products, covariances and correlations of the variables of a data matrix.
//
// Symmetric matrices are packed: element (i, j), j <= i, stands at i (i + 1) / 2 + j. Results belong to the variables
// that take part, in their order.
#pragma once

#include "stats/regression/observations.hpp"

namespace xel::stats {

// Returns the sum of the weights. The sums are those of the deviations from the means, or for Xel_MeanZero of the
// variables themselves; the means are found in either case. Without any weight they are the first observation's values,
// and the sums are 0.
// units, unless it is null, receives for each variable the power of two in which its squares are in range; then the
// sums are in these units. Otherwise one that is out of range comes out as 0 or infinite.
double sums_of_squares(const Observations& data, Xel_IncludeMean about, double means[], double sums[],
                       double units[] = nullptr);

// Sums about the means become correlations. A variable without variance has the correlation 0 with every other one, and
// keeps its own diagonal element, while the others' are 1. Returns whether all variables have a variance.
bool correlate(Integer m, double sums[]);

// Sums about the means become standard deviations and, in both triangles, covariances and correlations. Returns whether
// all variables have a variance.
struct Correlations {
    double* deviations;
    MatrixView<double> covariances, correlations;
};
bool correlate(Integer m, double divisor, double sums[], const double units[], const Correlations& to);

}  // namespace xel::stats
