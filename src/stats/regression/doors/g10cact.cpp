// g10cac: smoothing by running medians, twice.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "stats/regression/running_medians.hpp"
#include "xel/g10.h"

using namespace xel::stats;

// Smooths y, smooths what that left over, and adds the second result to the first. On return
// smooth[i] + rough[i] gives back y[i], up to rounding.
void g10cac(Xel_SmootherKind smoother, Integer n, const double y[], double smooth[], double rough[], XelError* fail)
{
    const xel::Report report("g10cac", fail);
    if (!report.one_of("smoother", smoother, {Xel_4253H, Xel_3RSSH}) || !report.above("n", n, 6)) return;
    for (Integer i = 0; i < n; ++i)
        if (std::isnan(y[i])) return report.error<XE_REAL_ARRAY_CONS>("y", i, y[i], "y[i] is a number");
    const bool by_root = smoother == Xel_4253H;  // the names are each other's, and callers rely on the numbers
    // Smoothing by spans makes no use of this object, so it then gets length 0.
    const RootSmoother root(by_root ? n : 0, y);
    if (!root) return report.out_of_memory();

    const auto apply = [&](double values[]) {
        if (by_root) root.smooth(values);
        else smooth_by_spans(n, values);
    };
    std::copy_n(y, n, smooth);
    apply(smooth);
    for (Integer i = 0; i < n; ++i) rough[i] = y[i] - smooth[i];
    apply(rough);
    for (Integer i = 0; i < n; ++i) {
        // smooth must be final before rough is taken from it. With y = 10, a first smooth of 7 and
        // a remainder of 3 smoothed to 2, smooth becomes 9 and rough 1.
        smooth[i] += rough[i];
        rough[i] = y[i] - smooth[i];
    }
    report.success();
}
