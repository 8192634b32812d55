// The zeros of Bessel functions and of their derivatives.
#pragma once

#include "xel/types.h"

namespace xel::special {

// Whose zeros: J, Y, J' or Y'.
enum class ZerosOf : Integer { j = 1, y, j_derivative, y_derivative };

// The first n positive zeros for the order a, 0 <= a <= 100,000, to the relative accuracy. Of J' for the order 0 the
// zero at 0 is the first.
void find_bessel_zeros(ZerosOf function, double a, Integer n, double accuracy, double zeros[]);

}  // namespace xel::special
