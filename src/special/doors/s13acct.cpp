// s13acc: the cosine integral Ci(x).
#include <cmath>

#include "special/exact_arguments.hpp"
#include "special/integrals_tables.hpp"
#include "special/real_report.hpp"
#include "xel/s13.h"

using namespace xel::special;

namespace {

// Ci(x) for positive x is found by range: the logarithm plus a regular rest up to 2, a single fit
// up to 8, and beyond that a sine and a cosine wave with slowly changing amplitudes.
double beyond_8(double x)
{
    const Waves w = waves(x);
    // For x > 8 this keeps u below 1: x = 16 gives v = 0.5 and u = 0.25.
    const double v = 8.0 / x, u = v * v;
    return (auxiliary_f(u) * w.sin - auxiliary_g(u) * w.cos / x) / x;
}

}  // namespace

double s13acc(double x, XelError* fail)
{
    const RealReport report("s13acc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);

    // The waves are no larger than about 1/x = 1e-16 here, and 0 is reported as a success.
    if (x >= 1e16) return report.success(0.0);
    if (x <= 2.0) return report.success(ci_regular(x) + std::log(x));
    return report.success(x <= 8.0 ? ci_middle(x) : beyond_8(x));
}
