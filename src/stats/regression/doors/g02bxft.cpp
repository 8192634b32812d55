// g02bxf_f: means, standard deviations, covariances and correlations of a column-major matrix.
#include "frame/ifail.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

void g02bxf_f(const char* weight, const Integer* n, const Integer* m, const double x[], const Integer* ldx,
              const double wt[], double xbar[], double std[], double v[], const Integer* ldv, double r[],
              Integer* ifail, Integer)
{
    const xel::IfailReport report("G02BXF", ifail);
    if (*n < 2) return report.error(1, " ** On entry, N.le.1 : N = %16ld", *n);
    if (*m < 1) return report.error(1, " ** On entry, M.lt.1 : M = %16ld", *m);
    if (*ldx < *n) return report.error(1, " ** On entry, LDX.lt.N : LDX = %16ld  N = %16ld", *ldx, *n);
    if (*ldv < *m) return report.error(1, " ** On entry, LDV.lt.M : LDV = %16ld  M = %16ld", *ldv, *m);
    if (!is_letter(weight, "uwv")) return report.error(2, " ** On entry, WEIGHT is not valid : WEIGHT = %1.1s", weight);
    const Observations data{*n, *m, {x, 1, *ldx}, is_letter(weight, "u") ? nullptr : wt};
    if (first_negative(*n, data.weights) < *n)
        return report.error(3, " ** On entry, there is at least one value of WT.lt.0.0 .");
    double *sums, *units;
    const xel::WorkArrays memory(xel::array(sums, *m, (std::ptrdiff_t{*m} + 1) / 2 + 1), xel::array(units, *m));
    if (!memory) return report.error(6);

    const double sum_of_weights = sums_of_squares(data, Xel_MeanInclude, xbar, sums, units);
    const Integer effective_n = data.effective_n();
    const bool as_variances = is_letter(weight, "v");
    if (as_variances && effective_n <= 1)
        return report.error(4, " ** Only %1ld observation has non-zero weight", effective_n);
    const double divisor = freedom_left(as_variances ? effective_n : sum_of_weights, 1.0, *n);
    if (divisor == 0.0)
        return report.error(4, " ** Sum of weights is not greater than 1.0 : SW = %13.5e", sum_of_weights);
    if (correlate(*m, divisor, sums, units, {std, {v, 1, *ldv}, {r, 1, *ldv}})) report.success();
    else report.error(5, " ** On entry, a variable has zero 'variance'.");
}
