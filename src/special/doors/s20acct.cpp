// s20acc: the Fresnel sine integral S(x).
#include "special/fresnel.hpp"
#include "xel/s20.h"

using namespace xel::special;

// S is odd: x cubed carries the sign up to |x| = 3, and copysign restores it beyond, where waves
// lead to 0.5.
double s20acc(double x)
{
    const double a = std::fabs(x);
    if (a <= 3.0) return x * x * x * fresnel_s_over_cube(a);
    if (a >= fresnel_constant_from) return std::copysign(0.5, x);

    const auto [f, g, phase] = fresnel_waves(a);
    return std::copysign(0.5 - f * phase.cos - g * phase.sin, x);
}
