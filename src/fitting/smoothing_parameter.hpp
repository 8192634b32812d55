// The search for the smoothing parameter with which a spline meets its condition: that the squares of its residuals add
// up to a given number.
#pragma once

#include <cmath>

namespace xel::fitting {

// How much the sum exceeds what is asked for with a parameter. It falls with the parameter.
struct Excess {
    double p, excess;
};

// The zero of the function (u p + v) / (p + w) through three points. An infinite parameter is given as -1.
inline double rational_zero(const Excess& low, const Excess& middle, const Excess& high)
{
    // Only the ratios of the excesses count; their products could overflow.
    const double f1 = 1.0, f2 = middle.excess / low.excess, f3 = high.excess / low.excess;
    const double p1 = low.p, p2 = middle.p, p3 = high.p;
    if (p3 <= 0.0) return (p1 * (f1 - f3) * f2 - p2 * (f2 - f3) * f1) / ((f1 - f2) * f3);
    const double h1 = f1 * (f2 - f3), h2 = f2 * (f3 - f1), h3 = f3 * (f1 - f2);
    return -(p1 * p2 * h3 + p2 * p3 * h1 + p3 * p1 * h2) / (p1 * h1 + p2 * h2 + p3 * h3);
}

// Calls excess_at(p) with one parameter after another, until one gives an excess below tolerance: then it returns true.
// at_zero > 0 and at_infinity < 0 are the excesses at the ends, p is the first parameter to try. The method is that of
// P. Dierckx: a bracket by large steps, then rational interpolation. Where that closes in from one side only, as with
// excesses of very different sizes at the ends, the bracket is halved in between.
template <class ExcessAt>
bool find_smoothing_parameter(double at_zero, double at_infinity, double p, double tolerance, ExcessAt excess_at)
{
    Excess low = {0.0, at_zero}, high = {-1.0, at_infinity};
    bool has_low = false, has_high = false;  // away from the ends
    int slow_steps = 0;                      // that leave more than half of the bracket
    for (int iteration = 0; iteration < 40; ++iteration) {
        const Excess middle = {p, excess_at(p)};
        if (std::fabs(middle.excess) < tolerance) return true;
        if (!has_high) {
            if (middle.excess - high.excess <= tolerance) {
                high = middle;
                p /= 25.0;
                if (p <= low.p) p = 0.9 * low.p + 0.1 * middle.p;
                continue;
            }
            has_high = middle.excess < 0.0;
        }
        if (!has_low) {
            if (low.excess - middle.excess <= tolerance) {
                low = middle;
                p *= 25.0;
                if (high.p >= 0.0 && p >= high.p) p = 0.9 * high.p + 0.1 * middle.p;
                continue;
            }
            has_low = middle.excess > 0.0;
        }
        if (!(high.excess < middle.excess && middle.excess < low.excess)) return false;
        const double before = high.p / low.p;
        p = rational_zero(low, middle, high);
        (middle.excess < 0.0 ? high : low) = middle;
        const double ratio = high.p / low.p;  // of a bracket without ends at 0 and infinity
        slow_steps = ratio > 0.0 && ratio * ratio > before ? slow_steps + 1 : 0;
        if (slow_steps < 2) continue;
        p = std::sqrt(low.p) * std::sqrt(high.p);
        slow_steps = 0;
    }
    return false;
}

}  // namespace xel::fitting
