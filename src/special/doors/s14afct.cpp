// s14afc: a derivative of psi at a complex argument.
#include "frame/report.hpp"
#include "special/polygamma.hpp"
#include "xel/internal/s14.h"

using namespace xel::special;

// One chain of checks ends in a single return, so a refused order or pole gives the initial 0 and
// psi_derivative runs just when both checks pass.
Complex s14afc(Complex z, Integer k, XelError* fail)
{
    const xel::Report report("s14afc", fail);
    Complex result{0.0, 0.0};
    report.errnum(1);
    if (k < 0 || k > 4) {
        report.error<XE_INT>("k", k, "0 <= k <= 4");
    } else if (z.im == 0.0 && at_polygamma_pole(z.re)) {
        // Only a real argument can be refused here; with z.im nonzero the point lies off the
        // poles.
        report.error<XE_COMPLEX>("z", z.re, z.im,
                                 "z.re must not be too close to a non-positive integer when z.im = 0.0");
    } else if (psi_derivative(k, z, result) != RangeOutcome::within) {
        // Any outcome but within comes here, underflow included, and is reported as overflow.
        report.errnum(2).error<XE_OVERFLOW_LIKELY>();
    } else {
        report.errnum(0).success();
    }
    return result;
}
