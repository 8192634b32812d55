// s18ecc: e^-x I of order nu/4.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

// Runs quarter_order_i with scaling on and hands its ifail to finish_quarter_order_i; the value is
// returned even after a failure.
double s18ecc(double x, Integer nu, XelError* fail)
{
    const xel::Report report("s18ecc", fail);
    Integer ifail = xel::silent_soft;
    const double value = quarter_order_i("S18ECF", x, nu, true, &ifail);
    finish_quarter_order_i(report, ifail, x, nu);
    return value;
}
