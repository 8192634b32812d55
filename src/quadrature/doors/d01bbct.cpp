// d01bbc: gives the weights and abscissae of a Gauss rule.
#include "quadrature/gauss_rules.hpp"

void d01bbc(Xel_GaussRule quadrule, double a, double b, Integer itype, Integer npts, double weights[],
            double abscissae[], XelError* fail)
{
    const xel::Report report("d01bbc", fail);
    const xel::GaussRule rule{quadrule, a, b};
    if (!rule.accepted(report)) return;

    rule.report_ending(report, rule.make(xel::weights_of(itype), {npts, weights, abscissae}), npts);
}
