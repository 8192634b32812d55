// c05sdc: c05adc for a function that takes the caller's record.
#include "roots/zero_in_interval.hpp"
#include "xel/c05.h"

using namespace xel::roots;

void c05sdc(double a, double b, double* x, Xel_FunctionWithComm f, double xtol, double ftol, Xel_Comm* comm,
            XelError* fail)
{
    find_zero(
        {"c05sdc", fail}, a, b, x, [=](double point) { return f(point, comm); }, xtol, ftol);
}
