// g01emf_c, g01emf_f: the lower tail of the studentized range.
#include "frame/ifail.hpp"
#include "stats/basic/range_integral.hpp"
#include "stats/basic/studentized_range.hpp"

using namespace xel::stats;

namespace {

// Checks the arguments and computes the lower tail for both public entries. The three argument
// faults share number 1 and differ only in their messages.
double range_probability(double q, double v, Integer ir, Integer* ifail)
{
    const xel::IfailReport report("G01EMF", ifail);
    if (!(v >= 1.0)) return report.error(1, " ** On entry, V.lt.1.0 : V = %13.5e", v), 0.0;
    if (ir < 2) return report.error(1, " ** On entry, IR.lt.2 : IR = %16ld", ir), 0.0;
    if (!(q > 0.0)) return report.error(1, " ** On entry, Q.le.0.0 : Q = %13.5e", q), 0.0;
    report.success();
    return StudentizedRange(v, ir).probability(q);
}

}  // namespace

double g01emf_c(double q, double v, Integer ir, Integer* ifail) { return range_probability(q, v, ir, ifail); }

double g01emf_f(double q, double v, Integer ir, Integer* ifail)
{
    const double result = range_probability(q, v, ir, ifail);
    // The integral is kept per thread only after success, which the shared function has signalled
    // by setting ifail to 0; a failed call leaves the earlier one in place.
    if (*ifail == 0) integral_of_this_thread = range_integral(q, v, ir);
    return result;
}
