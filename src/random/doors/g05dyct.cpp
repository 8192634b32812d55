// g05dyc: a uniform integer between two bounds.
#include <algorithm>
#include <cmath>

#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

Integer g05dyc(Integer i, Integer j)
{
    // As doubles, the bounds can't overflow in high - low.
    const double low = std::min(i, j), high = std::max(i, j);
    const double u = this_thread_generator().next();
    const double x = (u * (high - low) + u) + low;
    // For 1 .. 6, u = 0.5 gives 4; the clamp catches rounding up to high + 1.
    return static_cast<Integer>(std::clamp(std::floor(x), low, high));
}
