// s21dac: the general elliptic integral of the second kind for a complex argument.
#include <cmath>

#include "frame/report.hpp"
#include "special/complex_elliptic.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Bounds akp and both parts of z, then hands over to second_kind_integral, which fills result and
// says whether it converged. a and b go through unchecked. Zero is returned on each failure.
Complex s21dac(Complex z, double akp, double a, double b, XelError* fail)
{
    constexpr Complex none{0.0, 0.0};
    constexpr double bound = second_kind_limit;

    const xel::Report report("s21dac", fail);
    const auto refuse = [&](const char* what) { return report.error<XE_COMPLEX>("z", z.re, z.im, what), none; };
    // This number covers the argument checks; a failure to converge replaces it with 2 and success
    // with 0.
    report.errnum(1);
    if (std::fabs(akp) > bound) {
        report.error<XE_REAL>("abs(akp)", std::fabs(akp), "abs(akp) <= (1/x02amc()) ^ (1/6)");
        return none;
    }
    if (z.re < 0.0) return refuse("z.re >= 0.0");
    if (z.re > bound) return refuse("z.re <= (1/x02amc()) ^ (1/6)");
    if (std::fabs(z.im) > bound) return refuse("abs(z.im) <= (1/x02amc()) ^ (1/6)");

    Complex result;
    if (!second_kind_integral(z, akp, a, b, result)) return report.errnum(2).error<XE_S21_CONV>(), none;
    report.errnum(0).success();
    return result;
}
