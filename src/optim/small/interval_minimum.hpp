// The minimum of a function of one variable on an interval.
//
//     const IntervalMinimum found = minimise_on_interval(f, {low, high, relative, absolute, 100});
#pragma once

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

inline IntervalMinimum result_of(const LineMinimiser& search, const IntervalProblem& problem, LineStatus status)
{
    return {search.best, search.f_best, std::fmax(search.best + search.a, problem.low),
            std::fmin(search.best + search.b, problem.high), status == LineStatus::wants_value};
}

// f(x) returns the value.
template <class Function>
IntervalMinimum minimise_on_interval(Function&& f, const IntervalProblem& problem)
{
    const auto& [low, high, relative, absolute, most_values] = problem;
    ValueMinimiser search;
    search.limits = {.relative = relative, .absolute = absolute};
    const double h = 0.2 * (high - low), f1 = f(low + 2.0 * h), f2 = f(high - 2.0 * h);
    search.start_on_interval(low, high, h, f1, f2);
    LineStatus status = search.take(f(search.next()));
    for (Integer values = 3; status == LineStatus::wants_value && values < most_values; ++values)
        status = search.take(f(search.next()));
    return result_of(search, problem, status);
}

// f(x, slope) returns the value and stores the slope.
template <class Function>
IntervalMinimum minimise_with_slopes(Function&& f, const IntervalProblem& problem)
{
    const auto& [low, high, relative, absolute, most_values] = problem;
    SlopeMinimiser search;
    search.limits = {.relative = relative, .absolute = absolute};
    double slope = 0.0, value = f(low + 0.5 * (high - low), slope);
    search.start_on_interval(low, high, value, slope);
    LineStatus status = LineStatus::wants_value;
    for (Integer values = 1; status == LineStatus::wants_value && values < most_values; ++values) {
        value = f(search.next(), slope);
        status = search.take(value, slope);
    }
    IntervalMinimum result = result_of(search, problem, status);
    result.slope = search.slope_best;
    return result;
}

}  // namespace xel::optim
