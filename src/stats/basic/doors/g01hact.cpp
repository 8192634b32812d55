// g01hac: the lower tail of the bivariate normal distribution.
#include "frame/report.hpp"
#include "stats/basic/bivariate_normal.hpp"
#include "xel/g01.h"

double g01hac(double a, double b, double rho, XelError* fail)
{
    const xel::Report report("g01hac", fail);
    if (!report.at_least("rho", rho, -1.0, "-1.0") || !report.at_most("rho", rho, 1.0, "1.0")) return 0.0;
    report.success();
    return xel::stats::bivariate_normal(a, b, rho);
}
