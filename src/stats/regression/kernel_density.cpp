/*
 * Estimates a density on a grid by sharing the sample among its parts, transforming that, damping
 * each frequency by a Gaussian factor and transforming back. smooth_sample overwrites its input,
 * so a caller who wants another window must keep a copy of what transform_sample gave.
 */
#include "stats/regression/kernel_density.hpp"

#include <algorithm>
#include <cmath>

#include "fourier/conjugate.hpp"
#include "frame/machine.hpp"

namespace xel::stats {
namespace {

double unitary(Integer n) { return 1.0 / std::sqrt(static_cast<double>(n)); }

// Each value goes to the two nearest middles; the first and the last one are neighbours.
Extent share_among_parts(const DensityGrid& grid, Integer n, const double x[], double parts[])
{
    const Integer count = grid.parts();
    // n counts the values outside the interval too, so the density adds up to less than 1 if there
    // are some.
    const double width = grid.width(), share = 1.0 / (width * n);
    const double blur = relative_blur * count;  // in parts
    Extent extent;
    std::fill_n(parts, count, 0.0);
    for (Integer i = 0; i < n; ++i) {
        const double place = (x[i] - grid.low) / width - 0.5;
        if (!(place >= -0.5 - blur && place <= count - 0.5 + blur)) continue;
        const double below = std::floor(place), beyond = (place - below) * share;
        const auto part = static_cast<std::ptrdiff_t>(below);
        // A place of 2.25 gives 0.75 of the share to part 2 and 0.25 to part 3; -0.25 gives 0.25
        // to the last part and 0.75 to part 0.
        parts[part < 0 ? count - 1 : part] += share - beyond;
        parts[part == count - 1 ? 0 : part + 1] += beyond;
        extent.add(x[i]);
    }
    return extent;
}

}  // namespace

Extent transform_sample(const DensityGrid& grid, Integer n, const double x[], double transformed[])
{
    const Extent extent = share_among_parts(grid, n, x, transformed);
    fourier::OneSequence(fourier::Values::real, grid.length).real_to_hermitian(transformed, unitary(grid.parts()));
    return extent;
}

void smooth_sample(const DensityGrid& grid, double window, double density[])
{
    const Integer count = grid.parts();
    const double root = pi * (window / (grid.high - grid.low));
    for (Integer j = 1; j <= count / 2; ++j) {
        const double factor = std::exp(-(root * j) * (root * j));
        density[j] *= factor;
        // For an even count the middle term stands alone and must be damped only once.
        if (j != count - j) density[count - j] *= factor;
    }
    fourier::conjugate_half_complex(1, count, density);
    fourier::OneSequence(fourier::Values::real, grid.length).hermitian_to_real(density, unitary(count));
    for (Integer k = 0; k < count; ++k)
        if (density[k] < 0.0) density[k] = 0.0;
}

}  // namespace xel::stats
