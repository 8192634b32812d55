// s14afc: a derivative of psi at a complex argument.
#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "xel/internal/s14.h"

Complex s14afc(Complex z, Integer k, XelError* fail)
{
    const xel::Report report("s14afc", fail);
    Integer ifail = xel::silent_soft;
    const Complex result = s14aff_f(z, k, &ifail);
    report.errnum(ifail);
    switch (ifail) {
        case 1:
            if (k < 0 || k > 4) report.error<XE_INT>("k", k, "0 <= k <= 4");
            else
                report.error<XE_COMPLEX>("z", z.re, z.im,
                                         "z.re must not be too close to a non-positive integer when z.im = 0.0");
            break;
        case 2:
            report.error<XE_OVERFLOW_LIKELY>();
            break;
        default:
            report.success();
    }
    return result;
}
