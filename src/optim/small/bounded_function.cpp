/*
 * Supplies a minimiser within bounds with gradients, descent directions and line searches, either
 * from the caller's gradient or from differences of function values. complete_gradient() fills g
 * at x, find_descent() makes a direction lead downhill, and search() moves x along it. With the
 * caller's gradient, is_complete_ tells whether g already belongs to x. With differences, mode_
 * selects the formula: refine() moves on to a more accurate one, and note_step() returns to
 * forward differences after a long enough step.
 */
#include "optim/small/bounded_function.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "optim/small/starting_intervals.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

namespace {

// g'p. What doesn't move has no part in it, and an infinite slope at a bound, as that of sqrt(x) at 0, is a large one.
double slope_along(std::ptrdiff_t n, const double g[], const double p[])
{
    constexpr double large = 1e100;
    double slope = 0.0;
    // Without this test, 0 times an infinite g[i] would be NaN and spoil the whole sum.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (p[i] != 0.0) slope += g[i] * p[i];
    return std::clamp(slope, -large, large);
}

}  // namespace

// there := x + step * p. What misses the bound that it heads for by rounding errors, or oversteps it, stands on it.
void BoundedFunction::point_at(const double x[], double step, const double p[], double there[]) const
{
    // Each element is read before it is written, so there may be x itself, as at the end of
    // search().
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double bound = p[i] > 0.0 ? problem_.upper[i] : problem_.lower[i], x_i = x[i] + step * p[i];
        const double errors = rounding * (size_from_one(x[i]) + std::fabs(x_i));
        const double room = p[i] > 0.0 ? bound - x_i : x_i - bound;
        // A step beyond the bound makes room negative and so ends on the bound too. An infinite
        // bound leaves infinite room and changes nothing.
        there[i] = p[i] != 0.0 && room <= errors ? bound : x_i;
    }
}

LineOutcome BoundedFunction::search(const DescentLine& line, LineLimits limits, double first_step, double x[],
                                    const double p[], double g[])
{
    const bool with_slopes = searches_with_slopes_;
    limits.floor = shortest_step(line.p_norm);
    bool has_end = true;
    const auto evaluate_at = [&](double step, double& f, double& slope) {
        point_at(x, step, p, trial_x_);
        const bool go_on = problem_.call(with_slopes ? 2 : 0, trial_x_, f, trial_g_);
        if (!with_slopes) return go_on;
        slope = slope_along(n, trial_g_, p);
        const bool has_value = std::isfinite(f) && std::isfinite(slope);
        const bool is_end = step >= (1.0 - rounding) * limits.longest;
        // A missing value matters only at the far end; returning false then breaks off this
        // search.
        has_end = has_value || !is_end;
        return go_on && has_end;
    };
    // Swapping keeps the gradient of the best point, as the next evaluation overwrites trial_g_.
    const auto keep = [&] { std::swap(trial_g_, best_g_); };
    LineOutcome found;
    // An end without a value would look like a wall with a minimum before it: a new search goes over half of the step.
    do {
        has_end = true;
        found = with_slopes ? search_line<SlopeMinimiser>(line, limits, first_step, evaluate_at, keep)
                            : search_line<ValueMinimiser>(line, limits, first_step, evaluate_at, keep);
        // If 8 is the longest step and has no value there, the next search goes up to 4 and tries
        // 4 first.
        if (!has_end) first_step = limits.longest *= 0.5;
    } while (!has_end && !is_stopped());
    // Nothing found: x, g and is_complete_ stay as they were.
    if (!found) return found;
    point_at(x, found.step, p, x);
    if (with_slopes) std::copy_n(best_g_, n, g);
    is_complete_ = with_slopes;
    return found;
}

// ---- With the caller's gradient ----

bool GradientFunction::evaluate(const double x[], double& f, double g[])
{
    is_complete_ = true;
    return problem_.value_and_gradient(x, f, g);
}

bool GradientFunction::complete_gradient(Part, const FreeSet&, double x[], double& f, double g[])
{
    // After a search with slopes g is there already, and the function isn't called again.
    return is_complete_ || evaluate(x, f, g);
}

bool GradientFunction::find_descent(ExploredLine& line, double)
{
    if (!is_complete_ && !evaluate(line.x, line.f, line.g)) return false;
    line.slope = slope_along(n, line.g, line.p);
    // Uphill, the direction is turned round: a slope of 3 becomes -3, and the room is that on the
    // other side.
    if (line.slope > 0.0) {
        line.slope = -line.slope;
        negate(n, line.p);
        line.room = line.room_behind;
    }
    return line.room >= precision;
}

// ---- With differences ----

DifferencedFunction::DifferencedFunction(ScaledProblem& problem, double intervals[], bool at_once,
                                         bool intervals_are_callers)
    : BoundedFunction(problem, false),
      intervals_(intervals),
      at_once_(at_once),
      intervals_are_callers_(intervals_are_callers),
      values_(array(ahead_, n), array(behind_, n))
{
}

// One that was found next to 0 vanishes beside a number that has grown.
double DifferencedFunction::interval(std::ptrdiff_t i) const
{
    constexpr double least_part = 1e3 * precision;
    const double found = problem_.own_interval(i, intervals_[i]), size = std::fabs(problem_.x[i]);
    // With a precision of 1e-16 and x = 1000, anything below 1e-10 is replaced by 1e-5. The
    // caller's own intervals are left alone.
    return intervals_are_callers_ || !(found < least_part * size) ? found : std::sqrt(precision) * size;
}

double DifferencedFunction::shortest_interval() const
{
    constexpr double longest_useful = 1e6;
    double shortest = longest_useful;
    for (std::ptrdiff_t i = 0; i < n; ++i) shortest = std::min(shortest, interval(i));
    return shortest;
}

Integer DifferencedFunction::find_bad_interval(const double x[]) const
{
    // The interval must change x: at x = 1e20 an interval of 1 is lost in rounding. The result
    // counts from 1, so that 0 can mean none.
    for (Integer i = 0; i < n; ++i)
        if (!(x[i] + interval(i) > x[i])) return i + 1;
    return 0;
}

bool DifferencedFunction::evaluate(const double x[], double& f, double[]) { return value(x, f); }

static bool takes_part(BoundedFunction::Part part, const FreeSet& set, std::ptrdiff_t i)
{
    return part == BoundedFunction::Part::free ? set.is_free(i)
         : part == BoundedFunction::Part::held ? set.is_held(i)
                                               : set.state[i] == FreeSet::constant;
}

// Inwards where an upper bound is nearer than that, beyond which the function may have no value, and the lower one isn't.
double DifferencedFunction::displacement(std::ptrdiff_t i) const
{
    const double x = problem_.x[i], h = interval(i);
    // For x = 0.95, h = 0.1 and bounds 0 and 1 this gives -0.1. Dividing by the signed value keeps
    // the slope's sign right.
    return x + h > problem_.upper[i] && x - h >= problem_.lower[i] ? -h : h;
}

// values := those at x + sign * displacement, for each variable of that part.
bool DifferencedFunction::displace(double sign, Part part, const FreeSet& set, double x[], double values[])
{
    if (at_once_) {
        double none = 0.0;
        // The array takes the displacements in and brings the function values back, for all
        // variables and not just those of the part.
        for (std::ptrdiff_t i = 0; i < n; ++i) values[i] = sign * displacement(i);
        const bool go_on = problem_.call(ScaledProblem::many_values, x, none, values);
        problem_.comm->nfun += problem_.n - 1;
        return go_on;
    }
    bool go_on = true;
    for (std::ptrdiff_t i = 0; i < n && go_on; ++i) {
        if (!takes_part(part, set, i)) continue;
        const double x_i = x[i];
        x[i] = x_i + sign * displacement(i);
        go_on = value(x, values[i]);
        // Restored from the copy, which is exact, and also when the caller asks for an end.
        x[i] = x_i;
    }
    return go_on;
}

bool DifferencedFunction::complete_gradient(Part part, const FreeSet& set, double x[], double& f, double g[])
{
    if (part != Part::free) mode_ = Mode::forward_unjudged;
    // Backward mode reuses the values in ahead_, so they must still belong to this x.
    if (mode_ != Mode::backward && !displace(1.0, part, set, x, ahead_)) return false;
    if (mode_ == Mode::forward || mode_ == Mode::forward_unjudged) {
        for (std::ptrdiff_t i = 0; i < n; ++i)
            if (takes_part(part, set, i)) g[i] = (ahead_[i] - f) / displacement(i);
        if (mode_ == Mode::forward_unjudged || is_accurate(part, set, f, g)) return true;
    }
    mode_ = Mode::central;
    if (!displace(-1.0, part, set, x, behind_)) return false;
    // For x * x at 3 with h = 0.1: 0.5 * (9.61 - 8.41) / 0.1 = 6, where the forward difference
    // gives 6.1.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (takes_part(part, set, i)) g[i] = 0.5 * (ahead_[i] - behind_[i]) / displacement(i);
    return true;
}

// Whether rounding errors are small beside the largest forward difference.
bool DifferencedFunction::is_accurate(Part part, const FreeSet& set, double f, const double g[]) const
{
    constexpr double tolerable = 0.1;
    double steepest = 0.0, error = precision;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (!takes_part(part, set, i)) continue;
        steepest = std::max(steepest, std::fabs(g[i]));
        // With a precision of 1e-16, f = 1 and an interval of 1e-8 the error is about 9e-8, so the
        // steepest slope must reach 9e-7.
        error = std::max(error, precision * (6.0 * std::fabs(f) + 3.0) / interval(i) + precision);
    }
    return error <= tolerable * steepest;
}

double DifferencedFunction::shortest_step(double p_norm) const
{
    return mode_ == Mode::forward          ? bounded_quotient(floor(), p_norm)
         : mode_ == Mode::forward_unjudged ? bounded_quotient(2.0 * floor(), p_norm)
                                           : 0.0;
}

bool DifferencedFunction::refine()
{
    if (mode_ == Mode::central) return false;
    // After forward differences just the values behind are missing; from the other modes both
    // sides are computed.
    mode_ = mode_ == Mode::forward ? Mode::backward : Mode::central;
    return true;
}

bool DifferencedFunction::begin_anew()
{
    if (intervals_are_callers_) return true;
    // Borrowed as workspace: the forward values in it are lost, so backward mode must not follow.
    double* const curvatures = ahead_;
    const Integer code = find_starting_estimates(problem_, intervals_, curvatures);
    use_central_differences();
    return code != XE_USER_STOP;
}

void DifferencedFunction::note_step(double length)
{
    if (mode_ == Mode::central && length > floor()) mode_ = Mode::forward;
}

// Goes ever further, first one way and then the other, until the function changes. A higher point is where to start
// then.
bool DifferencedFunction::find_descent(ExploredLine& line, double first_step)
{
    const double threshold = visible_change(line.f);
    for (int side = 0; side < 2; ++side) {
        // The steps go 1, 5, 25 and so on while they fit into the room.
        for (double step = std::min(first_step, line.room); step > 0.0 && step <= line.room; step *= 5.0) {
            double f = 0.0;
            for (std::ptrdiff_t i = 0; i < n; ++i) trial_x_[i] = line.x[i] + step * line.p[i];
            if (!value(trial_x_, f)) return false;
            const double change = std::fabs(f - line.f);
            // Written so that a NaN counts as no change and the search goes on.
            if (!(change >= threshold)) continue;
            line.slope = -change / step;
            if (f > line.f) {
                std::copy_n(trial_x_, n, line.x);
                line.f = f;
                negate(n, line.p);
                // A higher point at step 5 with 2 behind the start leaves 7 to go back.
                line.room = step + line.room_behind;
            }
            return true;
        }
        // Done after both sides, so a failure leaves p and the two rooms as they were.
        negate(n, line.p);
        std::swap(line.room, line.room_behind);
    }
    return false;
}

}  // namespace xel::optim
