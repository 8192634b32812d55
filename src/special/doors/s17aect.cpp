// s17aec: the Bessel function J0(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Evaluates J0 from |x| alone, as the function is even, with one form up to 8 and a Hankel form
// beyond.
double s17aec(double x, XelError* fail)
{
    const RealReport report("s17aec", fail);
    const double a = std::fabs(x);
    if (a > bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, hankel_amplitude(a));

    // J0 starts 1 - x^2/4, and x^2/4 is at most 2.6e-16 here, about the spacing of doubles near 1.
    if (a <= 3.2e-8) return report.success(1.0);
    return report.success(a <= 8.0 ? j0_middle(a) : hankel_cosine<hankel_p0, hankel_q0>(a));
}
