// s17adc: the Bessel function Y1(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

namespace {

constexpr double smallest_argument = 2.23e-308;

// Below 2 the logarithm and the pole are kept apart from the rest, which is smooth.
double near_pole(double x)
{
    const double smooth = y1_regular(x) + two_over_pi * std::log(x) * j1_over_x(x);
    return x * smooth - two_over_pi / x;
}

}  // namespace

double s17adc(double x, XelError* fail)
{
    const RealReport report("s17adc", fail);
    if (x > bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, hankel_amplitude(x));
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);
    if (x <= smallest_argument)
        return report.refuse<XE_REAL_ARG_TOO_SMALL>("x", "   2e-308", x, -two_over_pi / smallest_argument);

    if (x <= 2.0) return report.success(near_pole(x));
    return report.success(x <= 8.0 ? y1_middle(x) : -hankel_cosine<hankel_p1, hankel_q1>(x));
}
