// s18ekc: J of the orders a +- n at a real argument.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

void s18ekc(double x, double a, Integer nl, Complex b[], XelError* fail)
{
    const xel::Report report("s18ekc", fail);
    Integer ifail = xel::silent_soft;
    s18ekf_f(x, a, nl, b, &ifail);
    xel::finish_sequence_of_first_kind(report, ifail, x, a, nl);
}
