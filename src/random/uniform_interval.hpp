// Uniform variates between two bounds.
#pragma once

#include <algorithm>

namespace xel::random {

class UniformInterval {
public:
    // The bounds may come in either order; a NaN stays one.
    UniformInterval(double a, double b) : low_(a < b ? a : b), high_(a < b ? b : a) {}

    // Never forms the difference of the bounds, which may overflow.
    double at(double u) const { return std::min(std::max((1.0 - u) * low_ + u * high_, low_), high_); }

private:
    double low_, high_;
};

}  // namespace xel::random
