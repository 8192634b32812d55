// Observations sorted by x, and one for each x.
#pragma once

#include <cstddef>

#include "frame/number_sort.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/smoothing_spline.hpp"

namespace xel::stats {

// Returns how many observations are left; those of weight 0 aren't. rss is the sum of squares about the means that took
// the places of ties. order needs n elements.
inline Integer merge_ties(const SplineData& data, Integer order[], double xu[], double yu[], double wu[], double& rss)
{
    const auto& [n, x, y, weights] = data;
    sort_number_indices(order, n, x);
    const double blur = blur_of(n, x);
    std::ptrdiff_t last = -1;
    double origin = 0.0, mean = 0.0;
    rss = 0.0;
    for (Integer p = 0; p < n; ++p) {
        const Integer i = order[p];
        const double w = weights == nullptr ? 1.0 : weights[i];
        if (w == 0.0) continue;
        if (last < 0 || !(x[i] <= xu[last] + blur)) {
            ++last;
            xu[last] = x[i];
            yu[last] = origin = y[i];
            wu[last] = w;
            mean = 0.0;
            continue;
        }
        const double total = wu[last] + w, distance = approach(y[i], w / total, origin, mean);
        rss += distance * distance * (wu[last] * (w / total));
        yu[last] = origin + mean;
        wu[last] = total;
    }
    return static_cast<Integer>(last + 1);
}

}  // namespace xel::stats
