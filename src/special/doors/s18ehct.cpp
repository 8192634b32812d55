// s18ehc: e^x K of the orders ia/ja + n.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18ehc(double x, Integer ia, Integer ja, Integer nl, double b[], XelError* fail)
{
    const xel::Report report("s18ehc", fail);
    Integer ifail = xel::silent_soft;
    sequence_of_k("S18EHF", x, ia, ja, nl, true, b, &ifail);
    finish_sequence_of_k(report, ifail, x, ia, ja, nl);
}
