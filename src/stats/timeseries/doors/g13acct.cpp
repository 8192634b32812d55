// g13acc: partial autocorrelations from autocorrelations.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "stats/timeseries/autocorrelations.hpp"
#include "xel/g13.h"

// Raises the order of an autoregression one at a time, as in the Durbin-Levinson recursion. Each
// order's reflection coefficient comes from the coefficients in v and the variance left by the
// order before.
void g13acc(const double r[], Integer nk, Integer nl, double p[], double f[], double v[], Integer* nvl, XelError* fail)
{
    const xel::Report report("g13acc", fail);
    if (!report.above("nk", nk, 0) || !report.above("nl", nl, 0)) return;
    if (nk < nl) return report.error<XE_2_INT_ARG_LT>("nk", nk, "nl", nl, "nk", "nl");
    *nvl = 0;
    if (!(std::fabs(r[0]) < 1.0)) return report.error<XE_INVALID_AUTOCO_COEF>();

    for (double* const results : {p, f, v}) std::fill_n(results, nl, 0.0);
    double variance = 1.0;
    for (Integer k = 0; k < nl; ++k) {
        double predicted = 0.0;
        for (Integer j = 0; j < k; ++j) predicted += v[j] * r[k - 1 - j];
        // With r = {0.5, 0.4}, the first order gives 0.5 and leaves 0.75; the second gives (0.4 -
        // 0.25) / 0.75 = 0.2.
        const double reflection = (r[k] - predicted) / variance;
        // On this exit p, f and v keep the *nvl orders completed.
        if (!(std::fabs(reflection) < 1.0)) return report.error<XE_CORR_NOT_POS_DEF>();

        xel::stats::raise_order(k, reflection, v);
        variance *= (1.0 - reflection) * (1.0 + reflection);
        p[k] = v[k] = reflection;
        f[k] = variance;
        *nvl = k + 1;
    }
    report.success();
}
