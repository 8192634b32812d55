// g01aef_f: a frequency table.
#include "frame/ifail.hpp"
#include "stats/basic/summaries.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Sorts the data into classes and reports faults by number, 1 to 4, in the order of the checks.
// Only iclass equal to 1 uses the caller's limits; with another value cint is overwritten.
void g01aef_f(Integer n, Integer num_class, const double x[], Integer iclass, double cint[], Integer ifreq[],
              double* xmin, double* xmax, Integer* ifail)
{
    const xel::IfailReport report("G01AEF", ifail);
    if (num_class < 2) return report.error(1);
    if (n < 1) return report.error(2);
    if (iclass == 1 && first_unordered(num_class, cint) >= 0) return report.error(3);
    if (first_without_class(n, x, iclass == 1) >= 0) return report.error(4);
    const Range range = range_of(n, x);
    // This must come before the counting, which reads the limits from cint.
    if (iclass != 1) place_limits(range, num_class, cint);
    count_classes(n, x, num_class, cint, ifreq);
    *xmin = range.least;
    *xmax = range.largest;
    report.success();
}
