// s18cfc: the scaled modified Bessel function e^-|x| I1(x).
#include "special/modified_bessel.hpp"
#include "xel/s18.h"

using namespace xel::special;

double s18cfc(double x)
{
    const double a = std::fabs(x);
    if (a <= 4.0) return std::exp(-a) * x * i1_over_x_of_square(x * x);
    return std::copysign(scaled_bessel<i1_scaled>(a), x);
}
