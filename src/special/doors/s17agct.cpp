// s17agc: the Airy function Ai(x).
#include "special/airy.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

double s17agc(double x, XelError* fail)
{
    const xel::RealReport report("s17agc", fail);
    if (x > 103.8) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+02", x, 0.0);
    if (x < -5.6e10) return report.refuse<XE_REAL_ARG_LT>("x", " -6e+10", x, 0.0);

    if (x < -8.0) return report.success(xel::airy_sine<xel::airy_wave, xel::airy_wave_rest>(-x) / xel::fourth_root(-x));
    return report.success(x <= 4.0 ? xel::ai_middle(x) : xel::airy_decaying<xel::ai_decay>(x) / xel::fourth_root(x));
}
