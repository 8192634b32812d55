// The distributions of counts: binomial, Poisson and hypergeometric.
#pragma once

#include <cmath>

#include "stats/basic/tails.hpp"

namespace xel::stats {

// P(X <= k), P(X > k) and P(X = k), each with its own digits.
struct CountTails : Tails {
    double at;
};

CountTails binomial_tails(double n, double p, double k);  // successes in n trials; 0 <= k <= n, 0 < p < 1
CountTails poisson_tails(double mean, double k);          // k >= 0, mean > 0

// A cross-classification of two by two, whose margins are given: a b
//                                                                c d
struct FourCells {
    double a, b, c, d;

    double total() const { return a + b + c + d; }
    FourCells mirrored() const { return {b, a, d, c}; }
};
CountTails hypergeometric_tails(const FourCells& cells);  // X is the first cell

// ---- What they are made of ----

// The sum of r(1) + r(1) r(2) + r(1) r(2) r(3) + ..., whose ratios fall, up to the first one that isn't positive.
template <class Ratio>
double sum_of_products(Ratio ratio)
{
    constexpr double negligible = 1e-19;  // also where the terms fall by a thousandth only
    double term = 1.0, sum = 0.0;
    for (double i = 1.0; term > negligible * sum; i += 1.0) {
        term *= ratio(i);
        sum += term;
    }
    return sum;
}

double factorial_factor(double x);  // x! e^x / x^x

// observed ln(observed / expected) - excess, where excess = observed - expected. It is positive, also where the
// logarithm alone would cancel.
double divergence(double observed, double expected, double excess);

// A probability as factor e^-depth, which may be too small for a number.
struct PointProbability {
    double factor, depth;

    double value() const { return factor * std::exp(-depth); }
    double logarithm() const { return std::log(factor) - depth; }
};
PointProbability table_probability(const FourCells& cells);
double larger_first_cells(const FourCells& cells);  // their probability over that of this table

}  // namespace xel::stats
