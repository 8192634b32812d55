// s14aec: a derivative of psi at a real argument.
#include "special/polygamma.hpp"
#include "special/real_report.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// Refuses a bad order or a pole with 0, then turns the range outcome of psi_derivative into an
// error or a success.
double s14aec(double x, Integer k, XelError* fail)
{
    const RealReport report("s14aec", fail);
    // Set ahead of both argument checks, which report under this number; the outcomes below
    // replace it with 2, 3 or 0.
    report.errnum(1);
    if (k < 0 || k > 6) return report.error<XE_INT>("k", k, "0 <= k <= 6"), 0.0;
    if (at_polygamma_pole(x))
        return report.error<XE_REAL>("x", x, "x must not be too close to a non-positive integer"), 0.0;

    // Returned after a range failure as well, so it needs a value before the call.
    double result = 0.0;
    const RangeOutcome range = psi_derivative(k, x, result);
    if (range == RangeOutcome::underflow) report.errnum(2).error<XE_UNDERFLOW_LIKELY>();
    else if (range == RangeOutcome::overflow) report.errnum(3).error<XE_OVERFLOW_LIKELY>();
    else report.errnum(0).success();
    return result;
}
