// s19adc: the Kelvin function kei x.
#include "special/kelvin.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

double s19adc(double x, XelError* fail)
{
    const xel::RealReport report("s19adc", fail);
    if (x > xel::kelvin_limit) return report.refuse<XE_REAL_ARG_GT>("x", " 1e+03", x, 0.0);
    if (x < 0.0) return report.refuse<XE_REAL_ARG_LT>("x", "0.0", x, 0.0);

    if (x == 0.0) return report.success(-0.25 * xel::pi);
    if (x <= 1.0) return report.success(xel::kei_regular(x * x) - std::log(x) * x * x * xel::bei_over_square(x));
    return report.success(xel::decaying_kelvin(x).im);
}
