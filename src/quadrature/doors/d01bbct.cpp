// d01bbc: gives the weights and abscissae of a Gauss rule.
#include "quadrature/gauss_rules.hpp"

using namespace xel::quadrature;

void d01bbc(Xel_GaussRule quadrule, double a, double b, Integer itype, Integer npts, double weights[],
            double abscissae[], XelError* fail)
{
    const xel::Report report("d01bbc", fail);
    const GaussRule rule{quadrule, a, b};
    if (!rule.accepted(report)) return;

    rule.report_ending(report, rule.make(weights_of(itype), {npts, weights, abscissae}), npts);
}
