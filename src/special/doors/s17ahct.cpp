// s17ahc: the Airy function Bi(x).
#include "special/airy.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Evaluates Bi in three ranges split at -8 and 4: an oscillating form over the fourth root of -x,
// bi_middle, and a growing form over the fourth root of x. Refused arguments yield 0.
double s17ahc(double x, XelError* fail)
{
    const RealReport report("s17ahc", fail);
    if (x > 104.1) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+02", x, 0.0);
    if (x < -5.6e10) return report.refuse<XE_REAL_ARG_LT>("x", " -6e+10", x, 0.0);

    if (x < -8.0) return report.success(airy_cosine<airy_wave, airy_wave_rest>(-x) / fourth_root(-x));
    return report.success(x <= 4.0 ? bi_middle(x) : airy_growing<bi_growth>(x) / fourth_root(x));
}
