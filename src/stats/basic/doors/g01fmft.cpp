// g01fmf_c, g01fmf_f: the deviate of the studentized range. g01fmz_c, g01fmz_f: two points around it.
#include <cmath>

#include "frame/ifail.hpp"
#include "stats/basic/studentized_range.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

namespace {

// Serves the studentized range through StudentizedRange: range_deviate checks its arguments and
// solves for the point, and bracket_range_deviate hands out two points with their probabilities.
// The _c and _f entries are alike and forward to these.
double range_deviate(double p, double v, Integer ir, Integer* ifail)
{
    const xel::IfailReport report("G01FMF", ifail);
    if (!(v >= 1.0)) return report.error(1, " ** On entry, V.lt.1.0 : V = %13.5e", v), 0.0;
    if (ir < 2) return report.error(1, " ** On entry, IR.lt.2 : IR = %16ld", ir), 0.0;
    if (!(p > 0.0 && p < 1.0)) return report.error(1, " ** On entry, P.le.0.0  or  P.ge.1.0 : P = %13.5e", p), 0.0;
    const double q = StudentizedRange(v, ir).deviate(p);
    // NaN is how deviate signals failure here; it becomes code 2 and 0.0, so the caller does not
    // see the NaN.
    if (std::isnan(q)) return report.error(2, " ** Unable to find initial estimate"), 0.0;
    report.success();
    return q;
}

// Copies the ends out even if no bracket was found.
void bracket_range_deviate(const StudentizedRange::Bracket& ends, double* q0, double* q1, double* p0, double* p1,
                           Integer* ifail)
{
    *q0 = ends.q[0];
    *q1 = ends.q[1];
    *p0 = ends.p[0];
    *p1 = ends.p[1];
    // On success ifail is left as it was, so a caller must set it beforehand to tell the cases
    // apart.
    if (!ends.found) *ifail = 2;
}

}  // namespace

double g01fmf_c(double p, double v, Integer ir, Integer* ifail) { return range_deviate(p, v, ir, ifail); }
double g01fmf_f(double p, double v, Integer ir, Integer* ifail) { return range_deviate(p, v, ir, ifail); }

// Unlike g01fmf_c, this passes p, v and ir on without checking them.
void g01fmz_c(double p, double v, Integer ir, double* q0, double* q1, double* p0, double* p1, Integer* ifail)
{
    bracket_range_deviate(StudentizedRange(v, ir).bracket(p), q0, q1, p0, p1, ifail);
}
void g01fmz_f(double p, double v, Integer ir, double* q0, double* q1, double* p0, double* p1, Integer* ifail)
{
    bracket_range_deviate(StudentizedRange(v, ir).bracket(p), q0, q1, p0, p1, ifail);
}
