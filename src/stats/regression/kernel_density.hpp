// A kernel estimate of a density, by Fourier transforms.
#pragma once

#include "fourier/one_sequence.hpp"
#include "stats/basic/units.hpp"
#include "xel/types.h"

namespace xel::stats {

// The interval is divided into equal parts, as many as length says.
struct DensityGrid {
    double low, high;
    const fourier::SequenceLength& length;

    Integer parts() const { return length.n(); }
    double width() const { return (high - low) / parts(); }
    double middle(Integer k) const { return low + (k + 0.5) * width(); }
};

// Shares the sample among the parts and transforms what they hold. Returns the extent of what lies in the interval.
Extent transform_sample(const DensityGrid& grid, Integer n, const double x[], double transformed[]);

// The density in the middles of the parts, in place of the transformed sample.
void smooth_sample(const DensityGrid& grid, double window, double density[]);

// Whether the window reaches over an end, and so comes in again at the other one.
inline bool reaches_over(const DensityGrid& grid, double window, const Extent& sample)
{
    const double blur = relative_blur * (grid.high - grid.low);
    return sample.least - 3.0 * window < grid.low - blur || sample.largest + 3.0 * window > grid.high + blur;
}

}  // namespace xel::stats
