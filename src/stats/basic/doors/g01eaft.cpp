// g01eaf_f: the tails of the standard normal distribution.
#include "frame/ifail.hpp"
#include "stats/basic/normal.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Translates the tail letter and returns the matching normal probability, or 0 with fault 1 for an
// unknown letter.
double g01eaf_f(const char* tail, double x, Integer* ifail, Integer)
{
    const xel::IfailReport report("G01EAF", ifail);
    const Xel_TailProbability wanted = tail_of_letter(tail);
    // Xel_NoOption serves as the mark of an unrecognised letter.
    if (wanted == Xel_NoOption) {
        report.error(1, " ** On entry, TAIL is an invalid character : TAIL = %1.1s", tail);
        return 0.0;
    }
    report.success();
    return normal_probability(wanted, x);
}
