// s14aec: a derivative of psi at a real argument.
#include "frame/ifail.hpp"
#include "special/real_report.hpp"
#include "xel/internal/s14.h"

double s14aec(double x, Integer k, XelError* fail)
{
    const xel::RealReport report("s14aec", fail);
    Integer ifail = xel::silent_soft;
    const double result = s14aef_f(x, k, &ifail);
    report.errnum(ifail);
    switch (ifail) {
        case 1:
            if (k < 0 || k > 6) report.error<XE_INT>("k", k, "0 <= k <= 6");
            else report.error<XE_REAL>("x", x, "x must not be too close to a non-positive integer");
            break;
        case 2:
            report.error<XE_UNDERFLOW_LIKELY>();
            break;
        case 3:
            report.error<XE_OVERFLOW_LIKELY>();
            break;
        default:
            report.success(result);
    }
    return result;
}
