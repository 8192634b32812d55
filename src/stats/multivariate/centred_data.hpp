// The data matrix as the multivariate methods take it apart: the selected variables less their means.
#pragma once

#include "frame/report.hpp"
#include "stats/regression/observations.hpp"

namespace xel::stats {

// Reports the first negative weight.
bool no_negative_weight(const Report& report, Integer n, const double wt[]);
// Reports a number of variables that isn't the one selected.
bool variables_match(const Report& report, const char* name, Integer wanted, const char* set, const char* selection,
                     Integer selected);

// Reports the first observation whose weight is negative or whose group is outside 1 to ng; one of weight 0 needs none.
bool observations_usable(const Report& report, const Observations& data, const Integer groups[], Integer ng,
                         const char* constraint);
void count_groups(const Observations& data, const Integer groups[], Integer ng, Integer sizes[]);

double sum_of_weights(const Observations& data);

// An n by data.variables() matrix: each variable less its mean, times the roots of the weights. The products of its
// columns are the sums of squares and cross-products about the means, which nobody needs to form. A constant variable
// becomes exactly 0. means receives an element for each variable that takes part.
void centre(const Observations& data, double sum_of_weights, double means[], const MatrixView<double>& centred);

// Brings a variable to the length 1, unless it is 0. Returns the length that it had.
double normalise(Integer n, const Strided<double>& values);

}  // namespace xel::stats
