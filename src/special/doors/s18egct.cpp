// s18egc: K of the orders ia/ja + n.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

void s18egc(double x, Integer ia, Integer ja, Integer nl, double b[], XelError* fail)
{
    const xel::Report report("s18egc", fail);
    Integer ifail = xel::silent_soft;
    s18egf_f(x, ia, ja, nl, b, &ifail);
    xel::finish_sequence_of_k(report, ifail, x, ia, ja, nl);
}
