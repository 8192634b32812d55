// The associated Legendre functions.
#pragma once

#include "xel/types.h"

namespace xel::special {

// The functions of the order m and the degrees 0, ..., nl at |x| <= 1, or with orthonormal the multiples that are
// orthonormal on [-1, 1]. nl + |m| <= 55, and nl <= 100 for m = 0.
void legendre_functions(bool orthonormal, double x, Integer m, Integer nl, double p[]);

}  // namespace xel::special
