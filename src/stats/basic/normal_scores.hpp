// What the i-th smallest of n standard normal variables is on average, and a test of normality that rests on it.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::stats {

// The scores by integration over a grid that all of them share, to nearly all digits.
class NormalScores {
public:
    static std::ptrdiff_t grid_size(Integer n);
    // grid receives grid_size(n) logarithms of probabilities, and is used until the end. n >= 2.
    NormalScores(Integer n, double grid[]);

    struct Score {
        double value, error;
    };
    Score smallest(Integer i) const;  // 1 <= i <= n/2

private:
    double size_, step_;
    std::ptrdiff_t half_;
    const double* below_;  // ln P(X <= x) at x = k step_, k from -half_ to half_
};

// All n >= 1 scores, ascending; returns the largest error. grid has room for NormalScores::grid_size(n) numbers.
double normal_scores(Integer n, double grid[], double scores[]);

// The scores without integration, good to about 4 decimals.
void approximate_normal_scores(Integer n, double scores[]);
// How much the formula of the approximate scores for the probability beyond the i-th largest, 1 <= i <= n/2, gives too
// much in small samples.
double small_sample_excess(Integer i, Integer n);

// The coefficients of the differences between opposite order statistics, 3 <= n <= 2000. coefficients has room for n.
void normality_coefficients(Integer n, double coefficients[]);
// The least value that the W statistic can have.
double least_statistic(Integer n, const double coefficients[]);

// The squared correlation of the sorted sample with the coefficients, and the probability of one that is smaller still.
struct NormalityTest {
    double statistic, probability;
};
NormalityTest test_normality(Integer n, const double sorted[], const double coefficients[]);

}  // namespace xel::stats
