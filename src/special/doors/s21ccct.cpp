// s21ccc: the theta functions.
#include "frame/report.hpp"
#include "special/theta.hpp"
#include "xel/internal/s21.h"

using namespace xel::special;

// Checks k and q, then lets theta decide whether x is acceptable, since that depends on k and q
// together.
double s21ccc(Integer k, double x, double q, XelError* fail)
{
    const xel::Report report("s21ccc", fail);
    report.errnum(1);
    if (k < 0 || k > 4) return report.error<XE_INT>("k", k, "0 <= k <= 4"), 0.0;
    if (q < 0.0 || q > 1.0) return report.error<XE_REAL>("q", q, "0.0 <= q <= 1.0"), 0.0;

    const Theta result = theta(k, x, q);
    // The number is still 1 in the last two branches, which blame x; only an infinite value
    // changes it to 2.
    if (result.outcome == Theta::found) report.errnum(0).success();
    else if (result.outcome == Theta::infinite) report.errnum(2).error<XE_INFINITE>();
    else if (k == 1) report.error<XE_REAL>("x", x, "(x - 0.5) must not be an integer when q = 1.0 and k = 1");
    else report.error<XE_REAL>("x", x, "x must not be an integer when q = 1.0 and k = 2");
    return result.value;
}
