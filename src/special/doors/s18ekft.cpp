// s18ekf_f: J of the orders a +- n at a real argument, with a failure indicator.
#include "special/fractional_orders.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18ekf_f(double x, double a, Integer nl, Complex b[], Integer* ifail)
{
    sequence_of_first_kind("S18EKF", FirstKind::j, x, a, nl, b, ifail);
}
