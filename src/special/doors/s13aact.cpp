// s13aac: the exponential integral E1(x).
#include <cmath>

#include "special/integrals_tables.hpp"
#include "special/real_report.hpp"
#include "xel/s13.h"

using namespace xel::special;

// Up to 1 the logarithm is kept apart from a regular rest; above 1 the factor e^-x / x is split
// off and the rest is taken at 1/x, which stays below 1.
double s13aac(double x, XelError* fail)
{
    const RealReport report("s13aac", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);

    // Here e^-x / x is below 1e-310, under the smallest normal number, so 0 counts as a success.
    if (x >= 708.3) return report.success(0.0);
    if (x <= 1.0) return report.success(e1_regular(x) - std::log(x));
    return report.success(std::exp(-x) * e1_scaled(1.0 / x) / x);
}
