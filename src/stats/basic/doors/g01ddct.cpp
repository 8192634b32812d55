// g01ddc: the W test of normality.
#include <algorithm>

#include "frame/report.hpp"
#include "stats/basic/normal_scores.hpp"
#include "xel/g01.h"

// Tests ordered data for normality with coefficients that are computed here or supplied by the
// caller.
void g01ddc(Integer n, const double x[], Boolean calc_coef, double coef[], double* wstat, double* pvalue,
            XelError* fail)
{
    const xel::Report report("g01ddc", fail);
    if (!report.at_least("n", n, 3) || !report.at_most("n", n, 2000)) return;
    if (std::all_of(x + 1, x + n, [x](double value) { return value == x[0]; }))
        return report.error<XE_ALL_ELEMENTS_EQUAL>("x");
    // The two ends set the direction. Equal ends with differing values between them always fail
    // the loop: 1, 2, 1 stops at index 1.
    const bool ascending = x[0] < x[n - 1];
    for (Integer i = 1; i < n; ++i)
        if (ascending ? x[i] < x[i - 1] : x[i] > x[i - 1]) return report.error<XE_NON_MONOTONIC>("x", "x", i, x[i]);

    // When this is skipped, coef must already hold the coefficients for this n.
    if (calc_coef) xel::stats::normality_coefficients(n, coef);
    const xel::stats::NormalityTest test = xel::stats::test_normality(n, x, coef);
    *wstat = test.statistic;
    *pvalue = test.probability;
    report.success();
}
