// s18edc: e^x K of order nu/4.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

// Runs quarter_order_k with scaling on and hands its ifail to finish_quarter_order_k; the value is
// returned even after a failure.
double s18edc(double x, Integer nu, XelError* fail)
{
    const xel::Report report("s18edc", fail);
    Integer ifail = xel::silent_soft;
    const double value = quarter_order_k("S18EDF", x, nu, true, &ifail);
    finish_quarter_order_k(report, ifail, x, nu);
    return value;
}
