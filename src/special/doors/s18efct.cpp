// s18efc: K of order nu/4.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

// Runs quarter_order_k without scaling and hands its ifail to finish_quarter_order_k; the value is
// returned even after a failure.
double s18efc(double x, Integer nu, XelError* fail)
{
    const xel::Report report("s18efc", fail);
    Integer ifail = xel::silent_soft;
    const double value = quarter_order_k("S18EFF", x, nu, false, &ifail);
    finish_quarter_order_k(report, ifail, x, nu);
    return value;
}
