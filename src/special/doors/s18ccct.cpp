// s18ccc: the scaled modified Bessel function e^x K0(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

double s18ccc(double x, XelError* fail)
{
    const RealReport report("s18ccc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0.0", x, 0.0);

    return report.success(x <= 1.0 ? std::exp(x) * small_k0(x) : scaled_bessel<k0_scaled>(x));
}
