// s13adc: the sine integral Si(x).
#include <cmath>

#include "special/exact_arguments.hpp"
#include "special/integrals_tables.hpp"
#include "xel/s13.h"

using namespace xel::special;

// Works on |x| and gives the result the sign of x, the function being odd; beyond 8 it subtracts
// decaying waves from the limit pi/2.
double s13adc(double x)
{
    const double a = std::fabs(x);
    if (a <= 8.0) return x * si_over_x(a);
    // The waves are below about 1e-17 here, too small to change pi/2 in a double.
    if (a >= 1e17) return std::copysign(0.5 * xel::pi, x);

    const Waves w = waves(a);
    const double v = 8.0 / a, u = v * v;
    const double rest = (auxiliary_f(u) * w.cos + auxiliary_g(u) * w.sin / a) / a;
    return std::copysign(0.5 * xel::pi - rest, x);
}
