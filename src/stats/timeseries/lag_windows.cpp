/*
 * Gives the weights that fade covariances out with their lag, and the scaled Fourier transform
 * that turns the weighted ones into a spectrum.
 */
#include "stats/timeseries/lag_windows.hpp"

#include <cmath>

#include "frame/machine.hpp"

namespace xel::stats {

double lag_weight(Integer window, double x, double pi)
{
    switch (window) {
        case 2:
            return 1.0 - x;
        case 3:
            return 0.5 * (1.0 + std::cos(pi * x));
        case 4:
            // The two cubics meet at x = 0.5, where both give 0.25.
            return x <= 0.5 ? 1.0 - 6.0 * x * x * (1.0 - x) : 2.0 * (1.0 - x) * (1.0 - x) * (1.0 - x);
        default:
            return 1.0;
    }
}

void transform_covariances(const SpectrumPlan& plan, const SpectrumLength& length, double x[])
{
    // Without a taper this is 1 / (2 pi).
    const double scale = 8.0 / (2.0 * pi * (8.0 - 5.0 * plan.tapered));
    fourier::OneSequence(fourier::Values::real, length.length()).real_to_hermitian(x, scale);
}

}  // namespace xel::stats
