// s20adc: the Fresnel cosine integral C(x).
#include "special/fresnel.hpp"
#include "xel/s20.h"

double s20adc(double x)
{
    const double a = std::fabs(x);
    if (a <= 3.0) return x * xel::fresnel_c_over_x(a);
    if (a >= xel::fresnel_constant_from) return std::copysign(0.5, x);

    const auto [f, g, phase] = xel::fresnel_waves(a);
    return std::copysign(0.5 + f * phase.sin - g * phase.cos, x);
}
