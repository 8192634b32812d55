// s18cec: the scaled modified Bessel function e^-|x| I0(x).
#include "special/modified_bessel.hpp"
#include "xel/s18.h"

double s18cec(double x)
{
    const double a = std::fabs(x);
    return a <= 4.0 ? std::exp(-a) * xel::i0_of_square(x * x) : xel::scaled_bessel<xel::i0_scaled>(a);
}
