// g02buf_f: means, sums of squares and cross-products of a column-major matrix.
#include "frame/ifail.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

void g02buf_f(const char* mean, const char* weight, const Integer* n, const Integer* m, const double x[],
              const Integer* ldx, const double wt[], double* sw, double wmean[], double c[], Integer* ifail, Integer,
              Integer)
{
    const xel::IfailReport report("G02BUF", ifail);
    if (*n < 1) return report.error(1, " ** On entry, N.lt.1 : N = %16ld", *n);
    if (*m < 1) return report.error(1, " ** On entry, M.lt.1 : M = %16ld", *m);
    if (*ldx < *n) return report.error(1, " ** On entry, LDX.lt.N : LDX = %16ld N = %16ld", *ldx, *n);
    const Xel_IncludeMean about = mean_letter(mean);
    if (about == Xel_NoOption) return report.error(2, " ** On entry, MEAN is not valid : MEAN = %1.1s", mean);
    if (!is_letter(weight, "uw")) return report.error(3, " ** On entry, WEIGHT is not valid : WEIGHT = %1.1s", weight);
    const double* const weights = is_letter(weight, "w") ? wt : nullptr;
    if (const Integer bad = first_negative(*n, weights); bad < *n)
        return report.error(4, " ** On entry, WT(%16ld).lt.0.0", bad + 1);

    *sw = sums_of_squares({*n, *m, {x, 1, *ldx}, weights}, about, wmean, c);
    report.success();
}
