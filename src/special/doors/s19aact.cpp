// s19aac: the Kelvin function ber x.
#include <cmath>

#include "special/kelvin_tables.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

using namespace xel::special;

// ber is even, so |x| serves both the range test and the evaluation; magnitudes from 44.625 up are
// refused.
double s19aac(double x, XelError* fail)
{
    const RealReport report("s19aac", fail);
    const double a = std::fabs(x);
    if (a >= 44.625) return report.refuse<XE_REAL_ARG_GT>("|x|", " 4e+01", x, 0.0);
    return report.success(ber(a));
}
