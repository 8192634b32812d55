// s21ccc: the theta functions.
#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "xel/internal/s21.h"

double s21ccc(Integer k, double x, double q, XelError* fail)
{
    const xel::Report report("s21ccc", fail);
    Integer ifail = xel::silent_soft;
    const double value = s21ccf_f(k, x, q, &ifail);
    report.errnum(ifail);
    if (ifail == 0) report.success();
    else if (ifail == 2) report.error<XE_INFINITE>();
    else if (k < 0 || k > 4) report.error<XE_INT>("k", k, "0 <= k <= 4");
    else if (q < 0.0 || q > 1.0) report.error<XE_REAL>("q", q, "0.0 <= q <= 1.0");
    else if (k == 1) report.error<XE_REAL>("x", x, "(x - 0.5) must not be an integer when q = 1.0 and k = 1");
    else report.error<XE_REAL>("x", x, "x must not be an integer when q = 1.0 and k = 2");
    return value;
}
