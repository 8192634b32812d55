// The makers of the Gauss rules as functions of their own.
#include "quadrature/gauss_rules.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

// The third argument has no effect, because the Legendre maker takes no choice of weights.
void d01baz(double a, double b, Integer, Integer npts, double weights[], double abscissae[], Integer* ifail)
{
    *ifail = static_cast<Integer>(make_legendre_rule(a, b, {npts, weights, abscissae}));
}

void d01bay(double a, double b, Integer, Integer npts, double weights[], double abscissae[], Integer* ifail)
{
    *ifail = static_cast<Integer>(make_rational_rule(a, b, {npts, weights, abscissae}));
}

// itype goes through weights_of before the maker sees it, and nothing is tested here. What the
// maker returns, cast to an Integer, is the only report of success or failure, and it overwrites
// ifail on each call.
void d01bax(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[], Integer* ifail)
{
    *ifail = static_cast<Integer>(make_laguerre_rule(a, b, weights_of(itype), {npts, weights, abscissae}));
}

void d01baw(double a, double b, Integer itype, Integer npts, double weights[], double abscissae[], Integer* ifail)
{
    *ifail = static_cast<Integer>(make_hermite_rule(a, b, weights_of(itype), {npts, weights, abscissae}));
}
