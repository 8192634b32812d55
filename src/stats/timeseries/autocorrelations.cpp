/*
 * Computes the autocorrelations of a series from its moments, and takes prediction coefficients
 * from one order to the next and back. moments_of_series has to come first: its unit, first value
 * and mean define the distances that autocorrelations multiplies, and its sum of squares is the
 * divisor. Many lags go through transforms and few through plain sums, which also take over where
 * the transforms fail. raise_order and lower_order stand apart and work in place.
 */
#include "stats/timeseries/autocorrelations.hpp"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/timeseries/spectra.hpp"

namespace xel::stats {

SeriesMoments moments_of_series(Integer n, const double x[])
{
    const double unit = unit_for_squares(largest_size(n, x));
    SeriesMoments moments{x[0] / unit, unit, 0.0, 0.0};
    for (Integer i = 1; i < n; ++i) {
        // Welford's update, by which squares grows by distance^2 * i / (i + 1). For the values 1
        // and 3 in unit 1, distance is 2 and step 1, so mean becomes 1 and squares 2.
        const double distance = x[i] / unit - moments.first - moments.mean, step = distance / (i + 1.0);
        moments.mean += step;
        moments.squares += distance * i * step;
    }
    return moments;
}

bool is_constant(Integer n, const SeriesMoments& moments)
{
    const double variance = moments.squares / (n - 1.0), mean = moments.first + moments.mean;
    // Of values below 1, in whichever unit they are, only the digits count.
    const double size = std::min(1.0, mean * mean + variance);
    // A single value counts as constant, because its variance is 0 / 0 and fails both comparisons.
    return !(variance > 4.0 * precision * precision * size && variance > smallest);
}

namespace {

// From this number of lags on, two transforms take less time than all the sums.
constexpr Integer many_lags = 200;

// The least length that the transforms are quick for, or 0 if that is no Integer.
Integer quick_length(std::int64_t least)
{
    std::int64_t length = std::numeric_limits<Integer>::max();
    // For least = 1100 the candidates grow to 2048, 1280 and 1536, and 1280 is taken.
    for (std::int64_t quick : {4, 5, 6}) {
        while (quick < least) quick *= 2;
        length = std::min(length, quick);
    }
    return length < least ? 0 : static_cast<Integer>(length);
}

// By the power of each frequency. distances: of the observations from their mean. False without memory.
bool correlate_by_transforms(Integer n, const double distances[], double squares, Integer lags, double r[])
{
    // With at least as many zeros behind the values as there are lags, no product that is wanted
    // wraps around to the start.
    const Integer length = quick_length(std::int64_t{n} + lags);
    if (length == 0) return false;
    const Workspace<double> x(length);
    if (!x) return false;
    std::fill(std::copy_n(distances, n, x.data()), x + length, 0.0);

    const SpectrumLength plan(length);
    fourier::OneSequence transform(fourier::Values::real, plan.length());
    transform.real_to_hermitian(x, 1.0);
    x[0] *= x[0];
    // The real part of frequency k stands at k and the imaginary part at length - k. An even
    // length has a middle frequency, k == mirror, without an imaginary part.
    for (Integer k = 1, mirror = length - 1; k <= mirror; ++k, --mirror) {
        x[k] = x[k] * x[k] + (k < mirror ? x[mirror] * x[mirror] : 0.0);
        if (k < mirror) x[mirror] = 0.0;
    }
    transform.hermitian_to_real(x, 1.0 / length);
    for (Integer k = 0; k < lags; ++k) r[k] = x[k + 1] / squares;
    return true;
}

template <class Distance>
void correlate_by_sums(Integer n, const Distance& distance, double squares, Integer lags, double r[])
{
    // The sums of several lags grow abreast, so that none waits for its last addition.
    constexpr Integer abreast = 8;
    for (Integer first = 1; first <= lags; first += abreast) {
        const Integer count = std::min(abreast, lags - first + 1);
        // For these t all eight lags stay inside the series: n = 10 and first = 1 leave t = 0 and
        // 1, and 1 + 1 + 7 = 9 is the last index. The shorter lags get their remaining terms
        // below.
        const Integer common = std::max(0, n - first - abreast + 1);
        double sums[abreast] = {};
        for (Integer t = 0; t < common; ++t) {
            const double now = distance(t);
            for (Integer j = 0; j < abreast; ++j) sums[j] += now * distance(t + first + j);
        }
        for (Integer j = 0; j < count; ++j) {
            for (Integer t = common; t < n - first - j; ++t) sums[j] += distance(t) * distance(t + first + j);
            r[first - 1 + j] = sums[j] / squares;
        }
    }
}

}  // namespace

// squares is a divisor and has to be positive, as it is where is_constant returns false.
void autocorrelations(Integer n, const double x[], const SeriesMoments& moments, Integer lags, double r[])
{
    const auto& [first, unit, mean, squares] = moments;
    const auto distance = [x, unit = unit, first = first, mean = mean](std::ptrdiff_t t) {
        return (x[t] / unit - first) - mean;
    };
    const Workspace<double> distances(n);
    // Without memory the distances are worked out anew for each product.
    if (!distances) return correlate_by_sums(n, distance, squares, lags, r);
    for (Integer t = 0; t < n; ++t) distances[t] = distance(t);
    if (lags >= many_lags && correlate_by_transforms(n, distances, squares, lags, r)) return;
    const auto known = [&kept = distances](std::ptrdiff_t t) { return kept[t]; };
    correlate_by_sums(n, known, squares, lags, r);
}

// Takes c_i and c_{k+1-i} together, because each needs the old value of the other. c[k] isn't
// written. For k = 1, c_1 = 0.5 and reflection 0.2 it gives 0.4.
void raise_order(Integer k, double reflection, double c[])
{
    for (Integer i = 0, j = k - 1; i <= j; ++i, --j) {
        const double front = c[i], back = c[j];
        c[i] = front - reflection * back;
        c[j] = back - reflection * front;
    }
}

// Solves each pair of raise_order for its old values. The reflection must not be 1 or -1.
void lower_order(Integer k, double reflection, double c[])
{
    const double rest = (1.0 - reflection) * (1.0 + reflection);
    for (Integer i = 0, j = k - 1; i < j; ++i, --j) {
        const double front = c[i], back = c[j];
        c[i] = (front + reflection * back) / rest;
        c[j] = (back + reflection * front) / rest;
    }
    // The middle coefficient is its own partner, so 1 + reflection cancels: 0.4 / (1 - 0.2) is 0.5
    // again.
    if (k % 2 == 1) c[k / 2] /= 1.0 - reflection;
}

}  // namespace xel::stats
