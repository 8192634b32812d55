// The studentized range's lower tail as a double integral, for callers who integrate themselves: over the standard
// deviation s, and for each s over the largest variable z.
#pragma once

#include "xel/internal/g01.h"

namespace xel::stats {

Xel_RangeBlock range_integral(double q, double v, Integer ir);

// What the functions without a record work on: the last probability asked of g01emf_f.
inline thread_local Xel_RangeBlock integral_of_this_thread{};

double lower_limit(const Xel_RangeBlock& range, double s);
double upper_limit(const Xel_RangeBlock& range, double s);
double integrand(const Xel_RangeBlock& range, double z, double s);
double integrand_for_known_deviation(const Xel_RangeBlock& range, double z);

}  // namespace xel::stats
