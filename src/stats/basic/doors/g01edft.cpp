// g01edf_f: the tails of the F distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Returns one tail of the F distribution. Degrees of freedom are judged before f, and f before the
// letter, whatever the fault numbers suggest.
double g01edf_f(const char* tail, double f, double df1, double df2, Integer* ifail, Integer)
{
    const xel::IfailReport report("G01EDF", ifail);
    const Xel_TailProbability wanted = one_tail_of_letter(tail);
    // One negated test covers both values and rejects a NaN in either.
    if (!(df1 > 0.0 && df2 > 0.0)) {
        report.error(3, " ** On entry, DF1.le.0.0 or DF2.le.0.0: DF1 = %13.5e DF2 = %13.5e", df1, df2);
        return 0.0;
    }
    if (!(f >= 0.0)) return report.error(2, " ** On entry, F.lt.0.0: F = %13.5e", f), 0.0;
    if (wanted == Xel_NoOption) return report.error(1, " ** On entry TAIL is not valid: TAIL = %1.1s", tail), 0.0;

    const Tails tails = f_tails(f, df1, df2);
    // Fault 4 is only a warning about accuracy: the tail is still returned.
    if (is_f_out_of_reach(tails, f, df1, df2))
        report.error(4, " ** F is too far out into the tails for accurate calculation");
    else report.success();
    return tails.of(wanted);
}
