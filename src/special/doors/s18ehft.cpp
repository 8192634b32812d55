// s18ehf_f: e^x K of the orders ia/ja + n, with a failure indicator.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18ehf_f(double x, Integer ia, Integer ja, Integer nl, double b[], Integer* ifail)
{
    sequence_of_k("S18EHF", x, ia, ja, nl, true, b, ifail);
}
