// Spectra from weighted covariances, the older way of smoothing.
#pragma once

#include "stats/timeseries/spectra.hpp"

namespace xel::stats {

inline constexpr Integer frequency_window = 5;  // among the codes of the windows, of which 1 to 4 weight covariances

inline SpectrumPlan plan_of_worker(Integer n, Integer correction, double tapered, Integer window, Integer width,
                                   const double c[], Integer l, Integer kc)
{
    const Xel_TrendCorrection kind = correction == 0 ? Xel_NoCorrection : correction == 1 ? Xel_Mean : Xel_Trend;
    return {n, kind, tapered, width, window == frequency_window && width != n ? c[0] : 0.0, l, kc};
}

double lag_weight(Integer window, double x, double pi);

// Half-complex sequences of the length l: the transform of l weighted covariances, scaled to a spectrum.
void transform_covariances(const SpectrumPlan& plan, const SpectrumLength& length, double x[]);

}  // namespace xel::stats
