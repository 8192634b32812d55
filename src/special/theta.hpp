// Jacobi's theta functions.
#pragma once

#include "xel/types.h"

namespace xel::special {

struct Theta {
    enum Outcome { found, undefined, infinite };  // for the nome 1 there are points without a value
    double value;
    Outcome outcome = found;
};

// theta_k(x, q) for k = 0, ..., 4, where 4 is 0 again, and 0 <= q <= 1; x counts in units of pi.
Theta theta(Integer k, double x, double q);

}  // namespace xel::special
