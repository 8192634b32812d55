// d01tac: d01bac for a function that takes the caller's record.
#include "quadrature/gauss_rules.hpp"

using namespace xel::quadrature;

double d01tac(Xel_GaussRule quadrule, Xel_IntegrandWithComm f, double a, double b, Integer npts, Xel_Comm* comm,
              XelError* fail)
{
    return GaussRule{quadrule, a, b}.integrate({"d01tac", fail}, {f, comm}, npts);
}
