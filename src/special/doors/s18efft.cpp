// s18eff_f: K of order nu/4, with a failure indicator.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

double s18eff_f(double x, Integer nu, Integer* ifail) { return quarter_order_k("S18EFF", x, nu, false, ifail); }
