// f08asu: the length of a vector of three elements.
#include <algorithm>
#include <cmath>

#include "xel/internal/f08.h"

double f08asu(double x, double y, double z)
{
    const double w = std::max({std::fabs(x), std::fabs(y), std::fabs(z)});
    // Zeros and what isn't finite can't be divided by.
    if (!(w > 0.0 && std::isfinite(w))) return std::fabs(x) + std::fabs(y) + std::fabs(z);
    const double a = x / w, b = y / w, c = z / w;
    return w * std::sqrt(a * a + b * b + c * c);
}
