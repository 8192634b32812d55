// s17akc: the Airy function Bi'(x).
#include "special/airy.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Evaluates Bi' in three ranges split at -8 and 4, refusing arguments too far out on either side
// with the value 0.
double s17akc(double x, XelError* fail)
{
    const RealReport report("s17akc", fail);
    if (x > 104.1) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+02", x, 0.0);
    if (x < -1.8e9) return report.refuse<XE_REAL_ARG_LT>("x", " -2e+09", x, 0.0);

    // The size of the derivative's waves grows like the fourth root of -x, so the root multiplies
    // here where it divides for Bi itself.
    if (x < -8.0)
        return report.success(airy_sine<airy_derivative_wave, airy_derivative_wave_rest>(-x) * fourth_root(-x));
    return report.success(x <= 4.0 ? bi_derivative_middle(x) : airy_growing<bi_derivative_growth>(x) * fourth_root(x));
}
