#include "optim/small/starting_intervals.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

namespace {

constexpr double tolerable = 0.1;  // part that may be rounding errors

// How much of the gradient, and of the step against it that the curvatures suggest, may be rounding errors.
struct Cancellation {
    double largest_slope = 0.0, largest_error = precision;
    double step = 0.0, step_error = precision;

    void add(double slope, double error, double curvature)
    {
        largest_slope = std::max(largest_slope, std::fabs(slope));
        largest_error = std::max(largest_error, error);
        step += slope * slope / curvature;
        step_error += std::fabs(slope) * error / curvature;
    }
    // Turned so that a NaN counts as too much.
    bool is_tolerable() const
    {
        return largest_error <= tolerable * 2.0 * largest_slope && step_error <= tolerable * step;
    }
};

// Rounding errors of the function's values: those of a function of order 1 at least.
struct Errors {
    double size;  // of the function
    double noise = 4.0 * size + 1.0;
    double longest_look = INFINITY;

    // These ask for looks over intervals of any length. Beyond half the size of a variable, F may have no value.
    static Errors as_large_as(double bend) { return {.size = bend / (4.0 * precision), .longest_look = 0.5}; }

    // The second difference over the first interval, where the function curves as much as its size suggests: so much
    // above its rounding errors, precision * noise, that it is right to nearly three digits.
    static constexpr double above_noise = 900.0;
    double usual_bend() const { return above_noise * precision * noise; }
    double of_slope(double h) const { return precision * (3.0 * (2.0 * size + 1.0) / h + 1.0); }
};

// What the interval h is to be multiplied by: the function may curve far more than its size suggests. 1: it is good.
double correction(const Errors& errors, double bend)
{
    constexpr double far_off = 1e4, shortest = 1e-3;  // one correction; then the function is looked at again
    if (bend <= far_off * errors.usual_bend()) return 1.0;
    return std::max(shortest, std::sqrt(errors.usual_bend() / bend));
}

// The function at x, and where one variable has moved to either side.
struct Neighbourhood {
    ScaledProblem& problem;
    double* scratch;
    double here = problem.f, ahead = 0.0, behind = 0.0;

    // False when the caller's function asks for an end.
    bool look(std::ptrdiff_t j, double h)
    {
        double* const x = problem.x;
        const double x_j = x[j];
        x[j] = x_j + h;
        bool go_on = problem.value(x, ahead, scratch);
        x[j] = x_j - h;
        go_on = go_on && problem.value(x, behind, scratch);
        x[j] = x_j;
        return go_on;
    }
    // Whether the function has changed by no more than rounding errors.
    bool is_level(const Errors& errors) const
    {
        const double least = 2.0 * precision * errors.noise;
        return std::fabs(ahead - here) <= least && std::fabs(behind - here) <= least;
    }
    double bend() const { return std::fabs(ahead + behind - 2.0 * here); }
    bool bends_upwards() const { return ahead + behind >= 2.0 * here; }
    double slope(double h) const { return (ahead - behind) / (2.0 * h); }
};

// A curve's bend shrinks with the square of the interval. Whether this one, after a correction, tells that the one
// before was noise, as where the caller computes in single precision: it is hardly less, or gone at once.
bool shows_noise(double bend, double before, double f, const Errors& errors)
{
    constexpr double hardly_less = 0.1, most = 1e-3;  // of F
    const bool is_gone = bend <= precision * errors.noise;
    return before <= most * std::fabs(f) && (bend >= hardly_less * before || is_gone);
}

enum class Sight { clear, noise, stopped };

// Looks along variable j, and sets h to the interval over which the function has shown how it curves, as far as that
// was to be found. Where that is noise, errors become as large.
Sight explore(Neighbourhood& at, std::ptrdiff_t j, Errors& errors, double& h)
{
    constexpr int most_corrections = 4;
    constexpr double wider = 1e4;
    // A variable near zero may tell nothing of its size. Where any other one seems to do nothing, it may be hidden by
    // noise: longer intervals tell no more than that, and only within its size.
    const bool is_near_zero = std::fabs(at.problem.callers.x[j]) < least_ordinary;
    const double farthest = is_near_zero ? 1e6 : 1.0;
    const double first = h = std::min(errors.longest_look, std::sqrt(errors.usual_bend()));
    double bend_before = 0.0;  // over an interval that was too long
    for (int corrections = 0;; ++corrections) {
        if (!at.look(j, h)) return Sight::stopped;
        if (bend_before > 0.0 && shows_noise(at.bend(), bend_before, at.here, errors)) {
            errors = Errors::as_large_as(bend_before);
            return Sight::noise;
        }
        const bool may_widen = wider * h <= farthest && at.problem.has_room(j, wider * h);
        const bool is_level = at.is_level(errors);
        const double factor = may_widen && is_level ? wider : correction(errors, at.bend());
        if (factor == 1.0 && !is_level && (is_near_zero || h <= first)) return Sight::clear;
        if (factor == 1.0 || corrections == most_corrections) break;
        bend_before = factor < 1.0 ? at.bend() : 0.0;
        h *= factor;
    }
    if (h > first) {  // there was nothing to see, or no number
        h = first;
        at.ahead = at.behind = at.here;
    }
    return Sight::clear;
}

// The function lacks the digits that something loses when it is added to a number far from the origin, as seconds to a
// date: its errors are those of a larger one.
double size_beside_origins(const ScaledProblem& problem)
{
    constexpr double part = 0.01;  // most errors cancel each other
    double size = std::fabs(problem.f);
    for (std::ptrdiff_t j = 0; j < problem.n; ++j)
        if (problem.has_origin(j))
            size = std::max(size, part * std::fabs(problem.g[j] * problem.own_interval(j, problem.callers.x[j])));
    return size;
}

Integer find_in_these_units(ScaledProblem& problem, Errors errors, double scratch[], double intervals[],
                            double curvatures[])
{
    const std::ptrdiff_t n = problem.n;
    double* const g = problem.g;
    Neighbourhood at{problem, scratch};

    constexpr double least_bend = 0.01;             // of the usual one: a function that is all but straight
    constexpr double least_part = 1e4 * precision;  // of the caller's x: shorter intervals lose too many of its digits
    // Of a number far from the origin, such as a date, F may have the square as a term, which loses two more. But where
    // that takes more than a little of its unit, longer intervals cost more than those errors.
    constexpr double two_digits = 100.0, little = 1e-4;
    Cancellation cancellation;
    problem.bends_upwards = true;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double h = 0.0;
        const Sight sight = explore(at, j, errors, h);
        if (sight == Sight::stopped) return XE_USER_STOP;
        if (sight == Sight::noise) return find_in_these_units(problem, errors, scratch, intervals, curvatures);
        curvatures[j] = std::max(least_bend * errors.usual_bend(), at.bend()) / (h * h);
        problem.bends_upwards &= at.bends_upwards();
        g[j] = at.slope(h);
        const double finest = problem.own_interval(j, least_part * std::fabs(problem.callers.x[j]));
        const double shortest = problem.has_origin(j) ? std::clamp(little, finest, two_digits * finest) : finest;
        intervals[j] = std::max(std::sqrt(6.0 * precision * errors.noise / curvatures[j]), shortest);
        cancellation.add(g[j], errors.of_slope(intervals[j]), curvatures[j]);
    }
    if (cancellation.is_tolerable()) return XE_NOERROR;

    cancellation = {};
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double error = errors.of_slope(intervals[j]);
        if (!(error <= tolerable * std::fabs(g[j]))) {
            const double wide = central_interval(intervals[j]);
            if (!at.look(j, wide)) return XE_USER_STOP;
            g[j] = at.slope(wide);
            error = errors.of_slope(wide);
        }
        cancellation.add(g[j], error, curvatures[j]);
    }
    return cancellation.is_tolerable() ? XE_NOERROR : XE_CANCEL_ERR;
}

}  // namespace

Integer find_starting_estimates(ScaledProblem& problem, double intervals[], double curvatures[])
{
    const Workspace<double> scratch(problem.n);
    if (!scratch) return XE_ALLOC_FAIL;
    // What the first estimates tell of the units may need another look.
    constexpr int most_looks = 2;
    problem.fit(false);
    double value = 0.0;
    if (!problem.value(problem.x, value, scratch)) return XE_USER_STOP;
    problem.take_value(value);
    for (int looks = 1;; ++looks) {
        const Errors errors{size_beside_origins(problem)};
        const Integer code = find_in_these_units(problem, errors, scratch, intervals, curvatures);
        problem.return_estimates(intervals, curvatures);
        if (code != XE_USER_STOP && problem.fit(true) && looks < most_looks) continue;
        problem.hand_back();
        return code;
    }
}

}  // namespace xel::optim
