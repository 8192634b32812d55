// g01aec: a frequency table.
#include "frame/report.hpp"
#include "stats/basic/summaries.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Counts the values of x into classes whose limits either come from the caller or are placed over
// the range of the data. Limits and data are checked before anything is counted, and the least and
// largest values are returned too.
void g01aec(Integer n, const double x[], Integer num_class, Xel_ClassBoundary class_, double cint[], Integer ifreq[],
            double* xmin, double* xmax, XelError* fail)
{
    const xel::Report report("g01aec", fail);
    if (!report.at_least("num_class", num_class, 2) || !report.at_least("n", n, 1) ||
        !report.one_of("class", class_, {Xel_ClassBoundaryUser, Xel_ClassBoundaryComp}))
        return;
    if (class_ == Xel_ClassBoundaryUser) {
        const Integer i = first_unordered(num_class, cint);
        // Index 0 has no predecessor to be compared with, so a failure there means the limit
        // itself is not a number.
        if (i == 0) return report.error<XE_REAL_ARRAY_CONS>("cint", i, cint[i], "a number");
        if (i > 0)
            return report.error<XE_NOT_STRICTLY_INCREASING>("cint", "cint", i, cint[i], "cint", i - 1, cint[i - 1]);
    }
    const bool limits_given = class_ == Xel_ClassBoundaryUser;
    if (const Integer i = first_without_class(n, x, limits_given); i >= 0)
        return report.error<XE_REAL_ARRAY_CONS>("x", i, x[i], limits_given ? "a number" : "finite");
    const Range range = range_of(n, x);
    // Placing limits needs the range and fills cint, which count_classes then reads.
    if (!limits_given) place_limits(range, num_class, cint);
    count_classes(n, x, num_class, cint, ifreq);
    *xmin = range.least;
    *xmax = range.largest;
    report.success();
}
