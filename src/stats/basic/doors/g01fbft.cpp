// g01fbf_f: the deviate for a tail of Student's t distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Finds a deviate of Student's t through a symmetric level, with numbered faults. Probability and
// degrees of freedom are judged before the tail letter, though that is decoded first.
double g01fbf_f(const char* tail, double p, double df, Integer* ifail, Integer)
{
    const xel::IfailReport report("G01FBF", ifail);
    const Xel_TailProbability wanted = tail_of_letter(tail);
    if (!(p > 0.0 && p < 1.0)) return report.error(2, " ** On entry, P.le.0.0 .or. P.ge.1.0: P = %13.5e", p), 0.0;
    if (!(df >= 1.0)) return report.error(3, " ** On entry, DF.lt.1.0: DF = %13.5e", df), 0.0;
    if (wanted == Xel_NoOption) return report.error(1, " ** On entry TAIL is not valid: TAIL = %1.1s", tail), 0.0;

    const SymmetricLevel level = symmetric_level(wanted, p);
    // This entry passes its own constant to student_deviate, where g01fbc leaves the argument out,
    // so the two need not agree to the last digit.
    const Deviate t = student_deviate(level, df, worker_hill_constant);
    // Faults 4 and 5 do not stop the return of the value found.
    if (t.outcome == Deviate::out_of_range)
        report.error(4, " ** The solution is too close to 0 to be determined accurately");
    else if (t.outcome == Deviate::not_converged) report.error(5, " ** Solution has failed to converge");
    else report.success();
    return level.place(t.value);
}
