// s17dgf_f: the Airy function or its derivative at a complex argument.
#include "special/complex_airy.hpp"
#include "special/sequence_report.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the two option letters and the size of z, then has airy compute Ai or its derivative,
// scaled if asked. Refusals and overflow leave ai unwritten and nz at 0, whereas a loss of
// precision is reported with the value in place.
void s17dgf_f(const char* deriv, Complex z, const char* scale, Complex* ai, Integer* nz, Integer* ifail, Integer,
              Integer)
{
    // zeta = 2/3 z^(3/2) is to stay in the ranges of the Bessel functions, nearly.
    constexpr double furthest = 1048575.9996744782, furthest_precise = 1023.9999998410538;

    const xel::IfailReport report("S17DGF", ifail);
    *nz = 0;
    const bool derivative = xel::is_letter(deriv, 'D'), scaled = xel::is_letter(scale, 'S');
    if (!derivative && !xel::is_letter(deriv, 'F'))
        return report.error(1, " ** On entry, DERIV has illegal value: DERIV = '%1.1s'", deriv);
    if (!scaled && !xel::is_letter(scale, 'U'))
        return report.error(1, " ** On entry, SCALE has illegal value: SCALE = '%1.1s'", scale);
    const double size = xel::modulus(z);
    // The negated comparison also refuses a modulus that is NaN.
    if (!(size <= furthest))
        return report.error(4, " ** No computation because abs(Z) = %13.5e .GT.%13.5e", size, furthest);

    const AiryKind kind = derivative ? AiryKind::derivative : AiryKind::function;
    Complex value;
    const Integer zeros = airy(z, kind, scaled, value);
    // Tested before the results are stored, so that the status never reaches nz as if it were a
    // count.
    if (zeros == bessel_overflow)
        return report.error(2, " ** No computation because real(ZTA) too large, where ZTA = (2/3)*Z**(3/2).");
    *ai = value;
    *nz = zeros;
    // Comes after ai and nz are set, because error 3 still delivers a result. At abs(Z) = 1024
    // zeta is about 21845.
    if (size > furthest_precise)
        return report.error(3, " ** Results lack precision because abs(Z) = %13.5e .GT.%13.5e", size, furthest_precise);
    report.success();
}
