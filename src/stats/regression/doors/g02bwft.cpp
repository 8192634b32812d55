// g02bwf_f: correlations from packed sums of squares.
#include "frame/ifail.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/internal/g02.h"

void g02bwf_f(const Integer* m, double r[], Integer* ifail)
{
    const xel::IfailReport report("G02BWF", ifail);
    if (*m < 1) return report.error(1, " ** On entry, M.lt.1 : M = %16ld", *m);
    if (xel::stats::correlate(*m, r)) report.success();
    else report.error(2, " ** On entry, a variable has zero 'variance'.");
}
