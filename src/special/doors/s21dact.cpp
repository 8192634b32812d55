// s21dac: the general elliptic integral of the second kind for a complex argument.
#include <cmath>

#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

Complex s21dac(Complex z, double akp, double a, double b, XelError* fail)
{
    constexpr double bound = xel::second_kind_limit;

    const xel::Report report("s21dac", fail);
    Integer ifail = xel::silent_soft;
    const Complex value = s21daf_f(z, akp, a, b, &ifail);
    report.errnum(ifail);
    if (ifail == 0) report.success();
    else if (ifail == 2) report.error<XE_S21_CONV>();
    else if (std::fabs(akp) > bound)
        report.error<XE_REAL>("abs(akp)", std::fabs(akp), "abs(akp) <= (1/x02amc()) ^ (1/6)");
    else if (z.re < 0.0) report.error<XE_COMPLEX>("z", z.re, z.im, "z.re >= 0.0");
    else if (z.re > bound) report.error<XE_COMPLEX>("z", z.re, z.im, "z.re <= (1/x02amc()) ^ (1/6)");
    else report.error<XE_COMPLEX>("z", z.re, z.im, "abs(z.im) <= (1/x02amc()) ^ (1/6)");
    return value;
}
