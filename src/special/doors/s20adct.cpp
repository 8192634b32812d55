// s20adc: the Fresnel cosine integral C(x).
#include "special/fresnel.hpp"
#include "xel/s20.h"

using namespace xel::special;

// C is odd: the factor x carries the sign up to |x| = 3, and copysign restores it beyond.
double s20adc(double x)
{
    const double a = std::fabs(x);
    if (a <= 3.0) return x * fresnel_c_over_x(a);
    if (a >= fresnel_constant_from) return std::copysign(0.5, x);

    const auto [f, g, phase] = fresnel_waves(a);
    return std::copysign(0.5 + f * phase.sin - g * phase.cos, x);
}
