#include "stats/basic/summaries.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "stats/basic/robust_functions.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

double smaller(double a, double b) { return -larger(-a, -b); }
// Beyond 2^52 rounding errors leave whole numbers, too.
bool is_exactly_whole(double a) { return a == std::floor(a) && std::fabs(a) < 0x1p52; }

// Calls action(x, w) for the cases that count.
template <class Action>
void each_case(Integer n, const double x[], const double weights[], Action action)
{
    if (weights == nullptr) {
        for (Integer i = 0; i < n; ++i) action(x[i], 1.0);
    } else {
        for (Integer i = 0; i < n; ++i)
            if (weights[i] != 0.0) action(x[i], weights[i]);
    }
}

}  // namespace

Summary summarise(Integer n, const double x[], const double weights[])
{
    // Distances count from the heaviest case: a far case that hardly weighs would leave its rounding in the mean.
    const std::ptrdiff_t first = weights == nullptr ? 0 : std::max_element(weights, weights + n) - weights;
    const double origin = x[first], heaviest = weights == nullptr ? 1.0 : weights[first];

    // Sums of weights count in units of the heaviest, distances in units of the range: nothing gets out of range.
    double least = origin, largest = origin, weight = 0.0, pairs = 0.0;
    each_case(n, x, weights, [&](double value, double w) {
        least = smaller(least, value);
        largest = larger(largest, value);
        pairs += weight * (w / heaviest);  // the products of two different weights
        weight += w / heaviest;
    });
    const double unit = largest - least;
    Summary s{origin, 0.0, 0.0, 0.0, least, largest, weight * heaviest};
    if (unit == 0.0) return s;

    double shift = 0.0;
    each_case(n, x, weights, [&](double value, double w) { shift += w / heaviest * ((value - origin) / unit); });
    const double centre = shift / weight;
    double sum1 = 0.0, sum2 = 0.0, sum3 = 0.0, sum4 = 0.0;
    each_case(n, x, weights, [&](double value, double w) {
        const double d = (value - origin) / unit - centre, part = w / heaviest * d;
        sum1 += part;
        sum2 += part * d;
        sum3 += part * d * d;
        sum4 += part * d * d * d;
    });
    const double rest = sum1 / weight;  // what rounding has left of the mean distance
    const double divisor = 2.0 * pairs / weight, variance = (sum2 - sum1 * rest) / divisor;
    s.mean = origin + unit * (centre + rest);
    s.deviation = unit * std::sqrt(variance);
    s.skewness = (sum3 - 3.0 * rest * sum2) / divisor / (variance * std::sqrt(variance));
    s.kurtosis = (sum4 - 4.0 * rest * sum3) / divisor / (variance * variance) - 3.0;
    return s;
}

void five_numbers(Integer n, const double sorted[], double result[5])
{
    if (std::isnan(sorted[n - 1])) {
        std::fill_n(result, 5, NAN);
        return;
    }
    const Integer half = n / 2 + n % 2;
    result[0] = sorted[0];
    result[1] = median_of_sorted(half, sorted);
    result[2] = median_of_sorted(n, sorted);
    result[3] = median_of_sorted(half, sorted + (n - half));
    result[4] = sorted[n - 1];
}

Range range_of(Integer n, const double x[])
{
    Range range{x[0], x[0]};
    for (Integer i = 1; i < n; ++i) range = {smaller(range.least, x[i]), larger(range.largest, x[i])};
    return range;
}

void place_limits(const Range& range, Integer classes, double limits[])
{
    if (classes == 2) {
        limits[0] = 0.5 * range.least + 0.5 * range.largest;
        return;
    }
    // The length is found in halves, since the distance between the ends may be out of the range of numbers.
    const double start = 0.5 * range.least;
    double length = 0.5 * range.largest - start;
    if (range.least == range.largest) length = range.least == 0.0 ? 0.0005 : 0.001 * std::fabs(start);
    for (Integer c = 0; c < classes - 1; ++c) limits[c] = 2.0 * (start + (1.001 * c / (classes - 2) - 0.0005) * length);
    // Values that are too close together for such limits lie between the first and the last one as well.
    limits[0] = std::fmin(limits[0], std::nextafter(range.least, -INFINITY));
    limits[classes - 2] = std::fmax(limits[classes - 2], std::nextafter(range.largest, INFINITY));
}

Integer first_without_class(Integer n, const double x[], bool limits_given)
{
    const auto has_none = [=](double value) { return limits_given ? std::isnan(value) : !is_finite(value); };
    const double* const found = std::find_if(x, x + n, has_none);
    return found == x + n ? -1 : static_cast<Integer>(found - x);
}

Integer first_unordered(Integer classes, const double limits[])
{
    if (std::isnan(limits[0])) return 0;
    for (Integer c = 1; c < classes - 1; ++c)
        if (!(limits[c] > limits[c - 1])) return c;
    return -1;
}

void count_classes(Integer n, const double x[], Integer classes, const double limits[], Integer frequencies[])
{
    double narrowest = largest_double;
    for (Integer c = 1; c < classes - 1; ++c) narrowest = std::min(narrowest, limits[c] - limits[c - 1]);
    if (classes == 2) {  // open ones, as wide as the data
        const Range range = range_of(n, x);
        narrowest = std::min(narrowest, range.largest - range.least);
    }
    // Limits that begin below 0 miss it by rounding errors of the first one, as a value of this part of it may have.
    // These are more than a trace of it, a hundredth of a rounding error: so -1e20 for "any" isn't the first.
    constexpr double as_large = 1e-4, trace = 1e-18;
    const auto equals = [&](double value, const double* limit) {
        if (is_exactly_whole(value) && is_exactly_whole(*limit)) return false;
        const double distance = *limit - value;
        const double first = *std::find_if(limits, limit, [=](double l) { return distance > -trace * l; });
        return *limit <= value + relative_blur * std::min(narrowest, std::max(std::fabs(value), -as_large * first));
    };
    std::fill_n(frequencies, classes, 0);
    for (Integer i = 0; i < n; ++i) {
        const double* limit = std::upper_bound(limits, limits + (classes - 1), x[i]);
        if (limit < limits + (classes - 1) && equals(x[i], limit)) ++limit;
        ++frequencies[limit - limits];
    }
}

}  // namespace xel::stats
