// g10bac: a kernel estimate of a density, by Fourier transforms.
#include <cmath>

#include "frame/finite.hpp"
#include "stats/regression/kernel_density.hpp"
#include "xel/g10.h"

using namespace xel::stats;

// Estimates a density on ns points from the sample x. It first finds a form of ns that the
// transform accepts, then leaves the transformed sample in smooth, which smooth_sample turns into
// the estimate in place, so the two calls can't change places.
void g10bac(Integer n, const double x[], double window, double low, double high, Integer ns, double smooth[],
            double t[], XelError* fail)
{
    const xel::Report report("g10bac", fail);
    if (!report.above("n", n, 0) || !report.at_least("ns", ns, 2) || !report.above("window", window, 0.0, "0.0"))
        return;
    // Written as a negation so that a NaN at either end is refused too.
    if (!(high > low)) return report.error<XE_2_REAL_ARG_LE>("high", high, "low", low, "high", "low");
    // Two finite ends can still overflow when subtracted: 1e308 - (-1e308) is infinite.
    if (!xel::is_finite(high - low)) return report.error<XE_REAL>("high - low", high - low, "high - low is finite");
    for (Integer i = 0; i < n; ++i)
        if (std::isnan(x[i])) return report.error<XE_REAL_ARRAY_CONS>("x", i, x[i], "x[i] is a number");
    // A refused length goes into this silent error, so that the caller sees the failure under
    // g10bac and its own argument ns.
    xel::SilentError refusal;
    const xel::fourier::SequenceLength length(xel::Report("c06eac", &refusal), ns);
    if (!length) return report.error<XE_C06_FACTORS>("ns", "ns", 20);

    const DensityGrid grid{low, high, length};
    const Extent sample = transform_sample(grid, n, x, smooth);
    smooth_sample(grid, window, smooth);
    for (Integer k = 0; k < ns; ++k) t[k] = grid.middle(k);
    // Checked last, so smooth and t are already filled when this error is reported.
    if (reaches_over(grid, window, sample)) return report.error<XE_G10BA_INTERVAL>();
    report.success();
}
