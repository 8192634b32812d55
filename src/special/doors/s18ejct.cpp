// s18ejc: I of the orders a +- n at a real argument.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18ejc(double x, double a, Integer nl, Complex b[], XelError* fail)
{
    const xel::Report report("s18ejc", fail);
    Integer ifail = xel::silent_soft;
    sequence_of_first_kind("S18EJF", FirstKind::i, x, a, nl, b, &ifail);
    finish_sequence_of_first_kind(report, ifail, x, a, nl);
}
