// The standard normal distribution.
#pragma once

#include "special/error_function.hpp"
#include "stats/basic/tails.hpp"

namespace xel::stats {

using special::normal_tail;  // P(X > x)

double normal_density(double x);
double normal_probability(Xel_TailProbability tail, double x);

// The x with P(X <= x) = p, 0 < p < 1, and the x > 0 with the given tails.
double normal_deviate(double p);
double normal_deviate(const SymmetricTails& at);

}  // namespace xel::stats
