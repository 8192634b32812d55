// s18egf_f: K of the orders ia/ja + n, with a failure indicator.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18egf_f(double x, Integer ia, Integer ja, Integer nl, double b[], Integer* ifail)
{
    sequence_of_k("S18EGF", x, ia, ja, nl, false, b, ifail);
}
