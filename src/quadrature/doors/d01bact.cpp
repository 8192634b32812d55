// d01bac: integrates a function by a Gauss rule with a fixed number of points.
#include "quadrature/gauss_rules.hpp"

using namespace xel::quadrature;

double d01bac(Xel_GaussRule quadrule, Xel_Integrand f, double a, double b, Integer npts, XelError* fail)
{
    return GaussRule{quadrule, a, b}.integrate({"d01bac", fail}, f, npts);
}
