// g01ebf_f: the tails of Student's t distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Reads the tail letter, then selects from the tails of Student's t; a fault returns 0.
double g01ebf_f(const char* tail, double t, double df, Integer* ifail, Integer)
{
    const xel::IfailReport report("G01EBF", ifail);
    const Xel_TailProbability wanted = tail_of_letter(tail);
    if (wanted == Xel_NoOption) return report.error(1, " ** On entry, TAIL is not valid. TAIL = %1.1s", tail), 0.0;
    // A NaN fails the comparison, so the negation rejects it.
    if (!(df >= 1.0)) return report.error(2, " ** On entry, DF.lt.1.0: DF = %13.5e", df), 0.0;
    report.success();
    return probability(student_tails(t, df), wanted, t);
}
