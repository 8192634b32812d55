// s17agc: the Airy function Ai(x).
#include "special/airy.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Evaluates Ai in three ranges split at -8 and 4: an oscillating form over the fourth root of -x,
// ai_middle, and a decaying form over the fourth root of x. Refused arguments yield 0.
double s17agc(double x, XelError* fail)
{
    const RealReport report("s17agc", fail);
    if (x > 103.8) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+02", x, 0.0);
    if (x < -5.6e10) return report.refuse<XE_REAL_ARG_LT>("x", " -6e+10", x, 0.0);

    if (x < -8.0) return report.success(airy_sine<airy_wave, airy_wave_rest>(-x) / fourth_root(-x));
    return report.success(x <= 4.0 ? ai_middle(x) : airy_decaying<ai_decay>(x) / fourth_root(x));
}
