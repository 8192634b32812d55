// c05adc: finds a zero of a function in an interval.
#include "roots/zero_in_interval.hpp"
#include "xel/c05.h"

using namespace xel::roots;

void c05adc(double a, double b, double* x, Xel_Function f, double xtol, double ftol, XelError* fail)
{
    find_zero({"c05adc", fail}, a, b, x, f, xtol, ftol);
}
