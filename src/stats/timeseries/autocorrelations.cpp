#include "stats/timeseries/autocorrelations.hpp"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/units.hpp"
#include "stats/timeseries/spectra.hpp"

namespace xel::stats {

SeriesMoments moments_of_series(Integer n, const double x[])
{
    const double unit = unit_for_squares(largest_size(n, x));
    SeriesMoments moments{x[0] / unit, unit, 0.0, 0.0};
    for (Integer i = 1; i < n; ++i) {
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
    return !(variance > 4.0 * precision * precision * size && variance > smallest);
}

namespace {

// From this number of lags on, two transforms take less time than all the sums.
constexpr Integer many_lags = 200;

// The least length that the transforms are quick for, or 0 if that is no Integer.
Integer quick_length(std::int64_t least)
{
    std::int64_t length = std::numeric_limits<Integer>::max();
    for (std::int64_t quick : {4, 5, 6}) {
        while (quick < least) quick *= 2;
        length = std::min(length, quick);
    }
    return length < least ? 0 : static_cast<Integer>(length);
}

// By the power of each frequency. False without memory.
template <class Value>
bool correlate_by_transforms(Integer n, const SeriesMoments& moments, Integer lags, double r[], const Value& value)
{
    const Integer length = quick_length(std::int64_t{n} + lags);
    if (length == 0) return false;
    const Workspace<double> x(length);
    if (!x) return false;
    for (Integer t = 0; t < n; ++t) x[t] = value(t) - moments.mean;
    std::fill(x + n, x + length, 0.0);

    const SpectrumLength plan(length);
    fourier::OneSequence transform(fourier::Values::real, plan.length());
    transform.real_to_hermitian(x, 1.0);
    x[0] *= x[0];
    for (Integer k = 1, mirror = length - 1; k <= mirror; ++k, --mirror) {
        x[k] = x[k] * x[k] + (k < mirror ? x[mirror] * x[mirror] : 0.0);
        if (k < mirror) x[mirror] = 0.0;
    }
    transform.hermitian_to_real(x, 1.0 / length);
    for (Integer k = 0; k < lags; ++k) r[k] = x[k + 1] / moments.squares;
    return true;
}

template <class Value>
void correlate(Integer n, const SeriesMoments& moments, Integer lags, double r[], const Value& value)
{
    if (lags >= many_lags && correlate_by_transforms(n, moments, lags, r, value)) return;
    // The sums of several lags grow abreast, so that none waits for its last addition.
    constexpr Integer abreast = 8;
    const double mean = moments.mean;
    for (Integer first = 1; first <= lags; first += abreast) {
        const Integer count = std::min(abreast, lags - first + 1);
        const Integer common = std::max(0, n - first - abreast + 1);
        double sums[abreast] = {};
        for (Integer t = 0; t < common; ++t) {
            const double distance = value(t) - mean;
            for (Integer j = 0; j < abreast; ++j) sums[j] += distance * (value(t + first + j) - mean);
        }
        for (Integer j = 0; j < count; ++j) {
            for (Integer t = common; t < n - first - j; ++t)
                sums[j] += (value(t) - mean) * (value(t + first + j) - mean);
            r[first - 1 + j] = sums[j] / moments.squares;
        }
    }
}

}  // namespace

void autocorrelations(Integer n, const double x[], const SeriesMoments& moments, Integer lags, double r[])
{
    const double unit = moments.unit, first = moments.first;
    if (unit == 1.0) correlate(n, moments, lags, r, [=](std::ptrdiff_t t) { return x[t] - first; });
    else correlate(n, moments, lags, r, [=](std::ptrdiff_t t) { return x[t] / unit - first; });
}

void raise_order(Integer k, double reflection, double c[])
{
    for (Integer i = 0, j = k - 1; i <= j; ++i, --j) {
        const double front = c[i], back = c[j];
        c[i] = front - reflection * back;
        c[j] = back - reflection * front;
    }
}

void lower_order(Integer k, double reflection, double c[])
{
    const double rest = (1.0 - reflection) * (1.0 + reflection);
    for (Integer i = 0, j = k - 1; i < j; ++i, --j) {
        const double front = c[i], back = c[j];
        c[i] = (front + reflection * back) / rest;
        c[j] = (back + reflection * front) / rest;
    }
    if (k % 2 == 1) c[k / 2] /= 1.0 - reflection;
}

}  // namespace xel::stats
