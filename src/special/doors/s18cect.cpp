// s18cec: the scaled modified Bessel function e^-|x| I0(x).
#include "special/modified_bessel.hpp"
#include "xel/s18.h"

using namespace xel::special;

double s18cec(double x)
{
    const double a = std::fabs(x);
    return a <= 4.0 ? std::exp(-a) * i0_of_square(x * x) : scaled_bessel<i0_scaled>(a);
}
