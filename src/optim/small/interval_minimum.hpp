// The minimum of a function of one variable on an interval.
//
//     const IntervalMinimum found = minimise_on_interval(f, {low, high, relative, absolute, 100});
#pragma once

#include <algorithm>

#include "optim/small/line_minimiser.hpp"

namespace xel::optim {

struct IntervalProblem {
    double low, high;
    double relative, absolute;  // accuracy of x; not 0 both
    Integer most_values;        // 3 or more; with slopes 2 or more
};

struct IntervalMinimum {
    double x, f;
    double low, high;  // what is left of the interval
    bool exhausted;    // the search wanted more values
    double slope = 0.0;

    // False where the function has no finite value.
    bool found() const { return std::isfinite(f); }
};

// The lowest point so far. With a coarse accuracy the search wants points beyond the interval, too, and gets its ends.
struct LowestPoint {
    const IntervalProblem& problem;
    double x = NAN, f = std::numeric_limits<double>::infinity(), slope = 0.0;

    void note(double at, double value, double its_slope = 0.0)
    {
        if (!std::isfinite(value) || !std::isfinite(its_slope)) value = std::numeric_limits<double>::infinity();
        if (value > f) return;
        x = at;
        f = value;
        slope = its_slope;
    }
    IntervalMinimum result(const LineMinimiser& search, LineStatus status) const
    {
        const double low = std::fmax(search.best + search.a, problem.low),
                     high = std::fmin(search.best + search.b, problem.high);
        return {x, f, std::fmin(low, x), std::fmax(high, x), status == LineStatus::wants_value, slope};
    }
};

// f(x) returns the value.
template <class Function>
IntervalMinimum minimise_on_interval(Function&& f, const IntervalProblem& problem)
{
    const auto& [low, high, relative, absolute, most_values] = problem;
    LowestPoint lowest{problem};
    const auto value_at = [&](double wanted) {
        const double x = std::clamp(wanted, low, high), value = f(x);
        lowest.note(x, value);
        return value;
    };
    ValueMinimiser search;
    search.limits = {.relative = relative, .absolute = absolute};
    const double h = 0.2 * (high - low), f1 = value_at(low + 2.0 * h), f2 = value_at(high - 2.0 * h);
    search.start_on_interval(low, high, h, f1, f2);
    LineStatus status = search.take(value_at(search.next()));
    for (Integer values = 3; status == LineStatus::wants_value && values < most_values; ++values)
        status = search.take(value_at(search.next()));
    return lowest.result(search, status);
}

// One search of minimise_with_slopes, with its number of values. spacing receives how far apart points have to lie.
template <class Function>
IntervalMinimum follow_slopes(Function& f, const IntervalProblem& problem, double& spacing, Integer& values)
{
    const auto& [low, high, relative, absolute, most_values] = problem;
    LowestPoint lowest{problem};
    double slope = 0.0;
    const auto value_at = [&](double wanted) {
        const double x = std::clamp(wanted, low, high), value = f(x, slope);
        lowest.note(x, value, slope);
        return value;
    };
    SlopeMinimiser search;
    search.limits = {.relative = relative, .absolute = absolute};
    const double value = value_at(low + 0.5 * (high - low));
    search.start_on_interval(low, high, value, slope);
    LineStatus status = LineStatus::wants_value;
    for (values = 1; status == LineStatus::wants_value && values < most_values; ++values) {
        const double next_value = value_at(search.next());
        status = search.take(next_value, slope);
    }
    spacing = search.tolerance;
    return lowest.result(search, status);
}

// f(x, slope) returns the value and stores the slope. One of exactly 0 ends a search, at maxima and saddles, too: but
// there f falls beside the point, and another search goes on from there.
template <class Function>
IntervalMinimum minimise_with_slopes(Function&& f, const IntervalProblem& problem)
{
    double spacing = 0.0;
    Integer values = 0;
    IntervalMinimum found = follow_slopes(f, problem, spacing, values);
    if (found.exhausted || found.slope != 0.0) return found;
    for (const double end : {problem.low, problem.high}) {
        if (std::fabs(end - found.x) <= spacing) continue;
        found.exhausted = problem.most_values - values < 2;
        if (found.exhausted) break;
        const double beside = found.x + std::copysign(spacing, end - found.x);
        double slope = 0.0;
        f(beside, slope);
        ++values;
        if (!(slope * (end - beside) < 0.0)) continue;
        const auto [low, high] = std::minmax(beside, end);
        const IntervalMinimum other =
            minimise_with_slopes(f, {low, high, problem.relative, problem.absolute, problem.most_values - values});
        if (other.f < found.f) return other;
        found.exhausted = other.exhausted;
        break;
    }
    return found;
}

}  // namespace xel::optim
