// s18egc: K of the orders ia/ja + n.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

// Has sequence_of_k write the unscaled members to b, then hands its ifail and the arguments to
// finish_sequence_of_k for the report.
void s18egc(double x, Integer ia, Integer ja, Integer nl, double b[], XelError* fail)
{
    const xel::Report report("s18egc", fail);
    Integer ifail = xel::silent_soft;
    sequence_of_k("S18EGF", x, ia, ja, nl, false, b, &ifail);
    finish_sequence_of_k(report, ifail, x, ia, ja, nl);
}
