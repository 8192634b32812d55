// Autocorrelations of a series, and the autoregressions that they belong to.
#pragma once

#include "xel/types.h"

namespace xel::stats {

// In a unit in which squares are in range, and as distances from the first value: where the level is high, as that of a
// time, the mean itself has too few digits to be subtracted.
struct SeriesMoments {
    double first, unit;
    double mean, squares;  // the squares of the distances from the mean, added up

    double mean_value() const { return (first + mean) * unit; }
    double variance(Integer n) const { return squares / (n - 1.0) * unit * unit; }
};
SeriesMoments moments_of_series(Integer n, const double x[]);
// Whether nothing but rounding errors tells the values apart; also if one is a NaN.
bool is_constant(Integer n, const SeriesMoments& moments);

// r[k-1] receives the autocorrelation of lag k = 1, ..., lags < n.
void autocorrelations(Integer n, const double x[], const SeriesMoments& moments, Integer lags, double r[]);

// Between the coefficients c_1, ..., c_k of the best predictions from k and from k + 1 values before, where reflection
// is the last of the k + 1: the Durbin-Levinson recursion and its inverse.
void raise_order(Integer k, double reflection, double c[]);
void lower_order(Integer k, double reflection, double c[]);

}  // namespace xel::stats
