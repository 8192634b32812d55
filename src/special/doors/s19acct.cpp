// s19acc: the Kelvin function ker x.
#include "special/kelvin.hpp"
#include "special/real_report.hpp"
#include "xel/s19.h"

double s19acc(double x, XelError* fail)
{
    const xel::RealReport report("s19acc", fail);
    if (x > xel::kelvin_limit) return report.refuse<XE_REAL_ARG_GT>("x", " 1e+03", x, 0.0);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0.0", x, 0.0);

    if (x <= 1.0) return report.success(xel::ker_regular(x * x) - std::log(x) * xel::ber(x));
    return report.success(xel::decaying_kelvin(x).re);
}
