// g01fdf_f: the deviate of the F distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Turns a lower tail p into a point of the F distribution through f_deviate, after refusing
// arguments outside its domain. Every outcome ends in one ifail code.
double g01fdf_f(double p, double df1, double df2, Integer* ifail)
{
    const xel::IfailReport report("G01FDF", ifail);
    if (!(p >= 0.0 && p < 1.0))
        return report.error(1, " ** On entry, either P.lt.0.0 .or. P.ge.1.0: P = %13.5e", p), 0.0;
    if (!(df1 > 0.0 && df2 > 0.0)) {
        report.error(2, " ** On entry, DF1.le.0.0 .or. DF2.le.0.0:\n   DF1 = %13.5e DF2 = %13.5e", df1, df2);
        return 0.0;
    }
    // The lower end is answered here, so f_deviate gets p strictly between 0 and 1.
    if (p == 0.0) return report.success(), 0.0;

    const Deviate f = f_deviate(p, df1, df2);
    // Out of range is code 4 and failed convergence code 3, the reverse of g01fcf_f.
    if (f.outcome == Deviate::out_of_range) return report.error(4, " ** On entry P is too close to 0 or 1"), 0.0;
    if (f.outcome == Deviate::not_converged) report.error(3, " ** The solution has failed to converge.");
    else report.success();
    return f.value;
}
