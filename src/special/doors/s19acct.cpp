// s19acc: the Kelvin function ker x.
#include "special/kelvin.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

using namespace xel::special;

// Up to 1, ker is a regular part in x * x less log x times ber x; above 1 it is the real part of
// one complex decaying function.
double s19acc(double x, XelError* fail)
{
    const RealReport report("s19acc", fail);
    if (x > kelvin_limit) return report.refuse<XE_REAL_ARG_GT>("x", " 1e+03", x, 0.0);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0.0", x, 0.0);

    if (x <= 1.0) return report.success(ker_regular(x * x) - std::log(x) * ber(x));
    return report.success(decaying_kelvin(x).re);
}
