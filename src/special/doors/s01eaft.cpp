// s01eaf_f: the exponential of a complex number, with the failures of its parts.
#include <cmath>

#include "frame/complex.hpp"
#include "frame/ifail.hpp"
#include "xel/internal/s01.h"

namespace {

constexpr double exponent_limit = 708.39641853226410622;  // ln(1/smallest)

// e^x times a sine or cosine, where e^x alone may overflow.
double part(double x, double wave, bool& overflowed)
{
    if (x <= exponent_limit) return std::exp(x) * wave;
    if (wave == 0.0) return 0.0;
    const double exponent = x + std::log(std::fabs(wave));
    overflowed = !(exponent <= exponent_limit);
    return std::copysign(overflowed ? 1.0 / xel::smallest : std::exp(exponent), wave);
}

}  // namespace

Complex s01eaf_f(Complex z, Integer* ifail)
{
    // Beyond them an error in the last place of the angle turns it too far.
    constexpr double furthest = 1.0 / xel::precision, furthest_precise = 94859958.58776744;

    const xel::IfailReport report("S01EAF", ifail);
    if (!(std::fabs(z.im) <= furthest)) {
        report.error(5,
                     " ** The imaginary part of argument Z is so large that the result has no\n"
                     "    precision: Z = (%13.5e,%13.5e)",
                     z.re, z.im);
        return {0.0, 0.0};
    }
    bool re_overflowed = false, im_overflowed = false;
    const Complex result{part(z.re, std::cos(z.im), re_overflowed), part(z.re, std::sin(z.im), im_overflowed)};
    if (re_overflowed && im_overflowed)
        report.error(3,
                     " ** Argument Z causes overflow in both real and imaginary parts of result:\n"
                     "    Z = (%13.5e,%13.5e)",
                     z.re, z.im);
    else if (std::fabs(z.im) > furthest_precise)
        report.error(4,
                     " ** The imaginary part of argument Z is so large that the result is\n"
                     "    accurate to less than half precision: Z = (%13.5e,%13.5e)",
                     z.re, z.im);
    else if (re_overflowed)
        report.error(1, " ** Argument Z causes overflow in real part of result:\n    Z = (%13.5e,%13.5e)", z.re, z.im);
    else if (im_overflowed)
        report.error(2, " ** Argument Z causes overflow in imaginary part of result:\n    Z = (%13.5e,%13.5e)", z.re,
                     z.im);
    else report.success();
    return result;
}
