// The solution of least norm, where a band factor doesn't determine a single one.
#pragma once

#include "fitting/band_factor.hpp"
#include "xel/types.h"

namespace xel::fitting {

// Diagonal elements up to threshold count as zero. factor, with one right-hand side, is used up; reduced has room for
// as many rows of the same width, place for as many numbers. c receives the solution; the rank is returned.
std::ptrdiff_t solve_minimum_norm(const BandFactor& factor, double threshold, BandFactor reduced, Integer* place,
                                  double* c);

}  // namespace xel::fitting
