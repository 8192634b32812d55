// s19abc: the Kelvin function bei x.
#include <cmath>

#include "special/kelvin_tables.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

using namespace xel::special;

// bei is even; the table function gives bei over the square, and multiplying by x * x keeps
// relative accuracy near 0.
double s19abc(double x, XelError* fail)
{
    const RealReport report("s19abc", fail);
    const double a = std::fabs(x);
    if (a >= 44.625) return report.refuse<XE_REAL_ARG_GT>("|x|", " 4e+01", x, 0.0);
    return report.success(x * x * bei_over_square(a));
}
