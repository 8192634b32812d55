// s18eef_f: I of order nu/4, with a failure indicator.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

double s18eef_f(double x, Integer nu, Integer* ifail) { return quarter_order_i("S18EEF", x, nu, false, ifail); }
