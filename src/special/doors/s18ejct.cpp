// s18ejc: I of the orders a +- n at a real argument.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

void s18ejc(double x, double a, Integer nl, Complex b[], XelError* fail)
{
    const xel::Report report("s18ejc", fail);
    Integer ifail = xel::silent_soft;
    s18ejf_f(x, a, nl, b, &ifail);
    xel::finish_sequence_of_first_kind(report, ifail, x, a, nl);
}
