// s18eec: I of order nu/4.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

// Runs quarter_order_i without scaling and hands its ifail to finish_quarter_order_i; the value is
// returned even after a failure.
double s18eec(double x, Integer nu, XelError* fail)
{
    const xel::Report report("s18eec", fail);
    Integer ifail = xel::silent_soft;
    const double value = quarter_order_i("S18EEF", x, nu, false, &ifail);
    finish_quarter_order_i(report, ifail, x, nu);
    return value;
}
