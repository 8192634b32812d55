// g01bcc: the upper tail of chi-square for a whole number of degrees of freedom.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

double g01bcc(double x, Integer n, XelError* fail)
{
    const xel::Report report("g01bcc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("x", x, 0.0, "0.0")) return 0.0;
    report.success();
    return xel::stats::chi_square_tails(x, n).upper;
}
