// g01ecf_f: the tails of the chi-square distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Gives one tail of chi-square, with numbered faults that return 0.
double g01ecf_f(const char* tail, double x, double df, Integer* ifail, Integer)
{
    const xel::IfailReport report("G01ECF", ifail);
    // The letter is decoded first but judged last, so a bad x or df is reported ahead of a bad
    // letter.
    const Xel_TailProbability wanted = one_tail_of_letter(tail);
    if (!(x >= 0.0)) return report.error(2, " ** On entry, X.lt.0.0: X = %13.5e", x), 0.0;
    if (!(df > 0.0)) return report.error(3, " ** On entry, DF.le.0.0: DF = %13.5e", df), 0.0;
    if (wanted == Xel_NoOption) return report.error(1, " ** On entry, TAIL is not valid: TAIL = %1.1s", tail), 0.0;
    const double result = chi_square_tails(x, df).of(wanted);
    // A NaN result signals lost convergence and is replaced by 0.
    if (std::isnan(result)) return report.error(4, " ** Full accuracy has not been achieved."), 0.0;
    report.success();
    return result;
}
