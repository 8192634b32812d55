// s19adc: the Kelvin function kei x.
#include "special/kelvin.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

using namespace xel::special;

// Up to 1 a regular part and a logarithmic term add up to kei; above 1 it is the imaginary part of
// the decaying function.
double s19adc(double x, XelError* fail)
{
    const RealReport report("s19adc", fail);
    if (x > kelvin_limit) return report.refuse<XE_REAL_ARG_GT>("x", " 1e+03", x, 0.0);
    if (x < 0.0) return report.refuse<XE_REAL_ARG_LT>("x", "0.0", x, 0.0);

    // The logarithm is infinite here, so the limit -pi/4 is returned directly.
    if (x == 0.0) return report.success(-0.25 * xel::pi);
    if (x <= 1.0) return report.success(kei_regular(x * x) - std::log(x) * x * x * bei_over_square(x));
    return report.success(decaying_kelvin(x).im);
}
