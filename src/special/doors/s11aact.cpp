// s11aac: the inverse hyperbolic tangent.
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s11.h"

using namespace xel::special;

// Refuses both ends, |x| = 1 included, since the result grows without bound there; all smaller
// arguments go to atanh.
double s11aac(double x, XelError* fail)
{
    const RealReport report("s11aac", fail);
    if (std::fabs(x) >= 1.0) return report.refuse<XE_REAL_ARG_GE>("|x|", "1.0", x, 0.0);
    return report.success(std::atanh(x));
}
