// The size of a matrix element where its modulus would cost too much: the sum of the absolute values of its parts.
#pragma once

#include <cmath>

#include "xel/types.h"

namespace xel {

inline double rough_size(double x) { return std::fabs(x); }
inline double rough_size(Complex z) { return std::fabs(z.re) + std::fabs(z.im); }

}  // namespace xel
