// The search for the smoothing parameter with which a spline meets its condition: that the squares of its residuals add
// up to a given number.
#pragma once

#include <cmath>
#include <optional>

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

class ParameterSearch {
public:
    // The excesses with the parameters 0 and infinity, at_zero > 0 > at_infinity.
    ParameterSearch(double at_zero, double at_infinity, double tolerance)
        : low_{0.0, at_zero}, high_{-1.0, at_infinity}, tolerance_(tolerance)
    {
    }

    // interpolate and halve return the parameter to try after the last one.

    // The method of P. Dierckx: a bracket by large steps, then rational interpolation. Returns nothing where the sum
    // doesn't fall with the parameter.
    std::optional<double> interpolate(const Excess& last)
    {
        if (!has_high_) {
            if (last.excess - high_.excess <= tolerance_) {
                high_ = last;
                const double p = last.p / 25.0;
                return p <= low_.p ? 0.9 * low_.p + 0.1 * last.p : p;
            }
            has_high_ = last.excess < 0.0;
        }
        if (!has_low_) {
            if (low_.excess - last.excess <= tolerance_) {
                low_ = last;
                const double p = last.p * 25.0;
                return high_.p >= 0.0 && p >= high_.p ? 0.9 * high_.p + 0.1 * last.p : p;
            }
            has_low_ = last.excess > 0.0;
        }
        if (!(high_.excess < last.excess && last.excess < low_.excess)) return {};
        const double p = rational_zero(low_, last, high_);
        close_in(last);
        return p;
    }
    // Halves the bracket: slower, but sure to arrive.
    double halve(const Excess& last)
    {
        close_in(last);
        if (low_.p == 0.0) return high_.p / 25.0;
        if (high_.p < 0.0) return low_.p * 25.0;
        return std::sqrt(low_.p) * std::sqrt(high_.p);
    }

private:
    void close_in(const Excess& last) { (last.excess < 0.0 ? high_ : low_) = last; }

    Excess low_, high_;
    double tolerance_;
    bool has_low_ = false, has_high_ = false;  // away from the ends
};

// Calls excess_at(p) with one parameter after another, the given one first, until one gives an excess below tolerance:
// then it returns true. Interpolation may close in from one side only, as with excesses of very different sizes at the
// ends: after 20 steps the bracket is halved, for 20 more.
template <class ExcessAt>
bool find_smoothing_parameter(double at_zero, double at_infinity, double p, double tolerance, ExcessAt excess_at)
{
    constexpr int interpolations = 20, halvings = 20;
    ParameterSearch search(at_zero, at_infinity, tolerance);
    bool interpolates = true;
    for (int step = 1; step <= interpolations + halvings; ++step) {
        const Excess last = {p, excess_at(p)};
        if (std::fabs(last.excess) < tolerance) return true;
        if (std::isnan(last.excess)) return false;
        const std::optional<double> next =
            interpolates && step < interpolations ? search.interpolate(last) : std::nullopt;
        interpolates = next.has_value();
        p = interpolates ? *next : search.halve(last);
    }
    return false;
}

}  // namespace xel::fitting
