/*
 * Two searches for a minimum along a line, one from values and one from values with slopes, which
 * share their state and the way they end. During the search proper, take hands a value to keep,
 * which updates the best point and the interval, and then to propose, which closes the search or
 * fits a polynomial and places the next point. Points are stored as offsets from best, so a new
 * best point means shifting the others with it. After close, phase sends further values past keep
 * to the final tests, which may ask for still more.
 */
#include "optim/small/line_minimiser.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

// Between two ends of which one may be far nearer: as in step_search.cpp, but for rounding errors.
double geometric_middle(double near, double far)
{
    // The arguments must not have the same sign, as the root of a negative ratio is a NaN. The
    // result lies on the side of near, at most half way to it: for near = 1, far = -1 gives 0.5,
    // far = -0.01 gives 0.5 * 0.1 = 0.05, and far = -100 gives 5 * 0.11 / 11 = 0.05.
    const double ratio = -far / near;
    return ratio >= 1.0 ? near * 5.0 * (1.0 / ratio + 0.1) / 11.0 : 0.5 * near * std::sqrt(ratio);
}

}  // namespace

// ---- What both searches do ----

bool LineMinimiser::begin(double first_step, double f, double slope)
{
    tolerance = limits.absolute;
    // Written with negations so that a NaN is refused too.
    if (!(first_step > 0.0) || !(0.5 * limits.longest > limits.absolute) || !(slope <= 0.0)) return false;
    if (!std::isfinite(f) || !std::isfinite(slope) || !std::isfinite(limits.longest)) return false;
    phase = Phase::search;
    on_interval = bracketed = false;
    best = a = 0.0;
    f0 = f_best = f;
    w = {0.0, f, slope};
    step = first_step;
    room = limits.longest;
    // The end lies a little beyond the longest step, so that this step itself is inside the
    // interval.
    fit_end = b = limits.longest + spacing(limits.longest);
    least_fall = -fair_part * slope;
    slope_bound = -limits.eta * slope;
    reduction = 0.5;
    return true;
}

// The point evaluated last is the best one.
void LineMinimiser::advance(double f)
{
    // Offsets now count from the new point: with best = 2 and offset = 3, best becomes 5 and the
    // old one lies at -3. The slope in w becomes 0 here, and a caller that has slopes must set it
    // afterwards.
    w = {-offset, f_best};
    f_best = f;
    best += offset;
    a -= offset;
    b -= offset;
    room -= offset;
    tolerance = spacing(best);
}

bool LineMinimiser::may_end(bool is_flat) const
{
    return is_flat && f_best < f0 && (std::fabs(best - limits.longest) > tolerance || !bracketed);
}

// The fit counts as the last step, unless that one was an extrapolation cut short.
LineMinimiser::Fit LineMinimiser::tried(double p, double q)
{
    // The limit is taken before before_last moves on, so a fit is measured against an older step
    // than the last one. The minimum is at -p / q as passed in; moving the sign into p leaves q >=
    // 0, which choose_step needs to compare without dividing.
    const double limit = before_last;
    if (bracketed || fit_end != step) before_last = step;
    return {q > 0.0 ? -p : p, std::fabs(q), limit};
}

// Returns whether the fit was good for a step. The tests are turned so that none is without a polynomial, or with one
// that isn't finite.
bool LineMinimiser::choose_step(const Fit& fit, const Default& otherwise)
{
    double fit_start = a;
    fit_end = b;
    step = otherwise.step;
    // The default step also caps the fit on its own side of the best point.
    if (otherwise.bounds_fit) (step > 0.0 ? fit_end : fit_start) = step;

    const bool trusted =
        std::fabs(fit.p) < std::fabs(0.5 * fit.q * fit.limit) && fit.p > fit.q * fit_start && fit.p < fit.q * fit_end;
    if (!trusted) return false;
    step = fit.p / fit.q;
    const bool near_an_end = 0.5 * (step - a) < tolerance || 0.5 * (b - step) < tolerance;
    if (near_an_end) step = middle() > 0.0 ? tolerance : -tolerance;
    return true;
}

LineStatus LineMinimiser::ask(double next_offset)
{
    offset = next_offset;
    return LineStatus::wants_value;
}

LineStatus LineMinimiser::close(bool falls_to_limit)
{
    end = best;
    // No trial was lower than the start, so the shortest step stands in for 0. On an interval 0
    // may be a proper point and stays.
    if (best == 0.0 && !on_interval) best = limits.absolute;
    return look_at_limit(f_best, falls_to_limit);
}

// A search that ends next to the longest step may take that one.
LineStatus LineMinimiser::look_at_limit(double f, bool falls_to_limit)
{
    if (std::fabs(best - limits.longest) < tolerance && best != limits.absolute) {
        if (falls_to_limit) best = limits.longest;
        // With offset 0 the next value belongs to best itself, whether or not that has just moved
        // to the limit, and goes straight to judge.
        if (bracketed) {
            phase = Phase::at_limit;
            return ask(0.0);
        }
    }
    return judge(f);
}

// With the value that was wanted after the search.
LineStatus LineMinimiser::go_on_closing(double f, bool falls_to_limit)
{
    if (phase == Phase::start) return LineStatus::refused;
    return phase == Phase::at_limit ? judge(f) : look_at_limit(f, falls_to_limit);
}

LineStatus LineMinimiser::judge(double f)
{
    // The value at the limit may turn out higher than the one where the search ended; then that
    // point is restored.
    if (on_interval) {
        if (f <= f_best) f_best = f;
        else best = end;
        return LineStatus::found;
    }
    if (is_at_floor()) return LineStatus::at_floor;
    if (falls_enough(f)) {
        f_best = f;
        return LineStatus::found;
    }
    if (best == limits.absolute) return LineStatus::no_decrease;
    // Each part is taken of end, not of the last trial: from end = 8 the trials are 4, 2 and 0.5,
    // as reduction goes 0.5, 0.25, 0.0625. Reaching limits.absolute ends this with no_decrease.
    best = std::max(end * reduction, limits.absolute);
    reduction = std::max(reduction * reduction, smallest);
    phase = Phase::reduced;
    return ask(0.0);
}

// ---- Values alone ----

LineStatus ValueMinimiser::start(double first_step, double f, double slope)
{
    if (!begin(first_step, f, slope)) return LineStatus::refused;
    slope0 = slope;
    // Half of this covers the whole interval, so the first fit isn't rejected for its length
    // alone.
    before_last = 2.0 * b;
    v = {0.0, f};
    f_a = f;
    has_three = false;
    return place();
}

// With low = 0, high = 5 and h = 1 the values belong to 2 and 3. If 2 is the better or equal one,
// the interval is 0 to 3 and the next point 1; otherwise it is 2 to just beyond 5, and the next
// point is 4.
void ValueMinimiser::start_on_interval(double low, double high, double h, double f1, double f2)
{
    phase = Phase::search;
    on_interval = has_three = true;
    limits.longest = high;
    limits.floor = low;
    slope0 = least_fall = slope_bound = 0.0;
    if (!std::isfinite(f1)) f1 = infinity;
    if (!std::isfinite(f2)) f2 = infinity;
    bracketed = !(f2 < f1);
    if (bracketed) {
        best = low + 2.0 * h;
        w = {h, f2};
        a = -2.0 * h;
        b = h;
    } else {
        best = high - 2.0 * h;
        w = {-h, f1};
        a = -h;
        b = 2.0 * h + spacing(high);
    }
    offset = step = -w.offset;
    fit_end = b;
    f_best = bracketed ? f1 : f2;
    v = {0.0, f_best};
    // Slightly above the worse value, so that may_end can accept equal values, which aren't lower
    // than the start.
    f_a = f0 = w.f + limits.absolute;
    room = 2.0 * h;
    before_last = 3.0 * h;
    tolerance = spacing(best);
}

LineStatus ValueMinimiser::take(double f)
{
    // A NaN would fail the test f_best < f in keep and so become the best point.
    if (!std::isfinite(f)) f = infinity;
    if (phase != Phase::search) return go_on_closing(f, falls_to_limit());
    keep(f);
    return propose();
}

void ValueMinimiser::keep(double f)
{
    if (f_best < f) {
        if (offset >= 0.0) {
            b = offset;
            bracketed = true;
        } else {
            a = offset;
            f_a = f;
        }
        // An offset of 0 in w means that there is no second point yet; the new one must then fill
        // w, not v.
        const bool is_third = w.f < f && w.offset != 0.0;
        v = is_third ? Point{offset, f} : w;
        if (!is_third) w = {offset, f};
        return;
    }
    // The old best point becomes an end while offsets still count from it, hence 0; advance then
    // shifts it. v too must be set before advance, which overwrites w.
    if (offset >= 0.0) {
        a = 0.0;
        f_a = f_best;
        if (v.offset == w.offset && f == f_best) bracketed = true;
    } else {
        b = 0.0;
        bracketed = true;
    }
    v = {w.offset - offset, w.f};
    advance(f);
}

// Flatness is judged by the mean slope from the lower end to the best point. While the start is
// still best this holds trivially, but may_end also asks for a lower value than there.
LineStatus ValueMinimiser::propose()
{
    // On an interval slope_bound is 0, which asks for equal values. Two have the minimum between them, three are a
    // plateau.
    const bool is_flat = f_a - f_best <= std::fabs(a) * slope_bound && (!on_interval || v.f <= f_best);
    if (is_narrow() || is_at_floor() || may_end(is_flat)) return close(falls_to_limit());
    // Must come before choose_step, which overwrites the step and fit_end that tried looks at.
    const Fit polynomial = fit();
    // After a rejected fit the next one is measured against the farther end instead of an old
    // step.
    if (!choose_step(polynomial, default_step())) before_last = middle() > 0.0 ? b : a;
    has_three = true;
    return place();
}

// Through the three best points, or through two of them with the slope at the start.
LineMinimiser::Fit ValueMinimiser::fit()
{
    if (!(std::fabs(before_last) > tolerance)) return {};
    if (has_three) {
        // For (x - 1)^2 with the best point at 0, w at -1 and v at -2, by_v = -8 and by_w = -6.
        // That gives p = -4 and q = 4, which tried turns into a step of 1.
        const double by_v = (v.f - f_best) * w.offset, by_w = v.offset * (w.f - f_best);
        return tried(by_v * w.offset - by_w * v.offset, 2.0 * (by_w - by_v));
    }
    // slope0 belongs to the start, which is the best point while best is 0 and w otherwise. The
    // two forms of p measure the same parabola's minimum from the best point.
    const double to_w = w.offset,
                 p = best != 0.0 ? to_w * (2.0 * (f_best - w.f) + to_w * slope0) : slope0 * to_w * to_w;
    return tried(p, 2.0 * ((w.f - f_best) - to_w * slope0));
}

LineMinimiser::Default ValueMinimiser::default_step() const
{
    if (a == 0.0) return {middle()};  // the start of a line is still the best point
    const bool between = (w.offset < 0.0 && v.offset > 0.0) || (w.offset > 0.0 && v.offset < 0.0);
    if (!bracketed) return {std::min(-4.0 * a, room), !between};
    // Goes away from the second best point, unless the end on that side is within the tolerance.
    const bool downwards = std::fabs(b) <= tolerance || (w.offset > 0.0 && std::fabs(a) > tolerance);
    return {downwards ? geometric_middle(a, b) : geometric_middle(b, a), !between};
}

LineStatus ValueMinimiser::place()
{
    if (room <= step) {
        step = room;
        // The next point beside the end. Both formulas give it from points above 0, with other rounding errors.
        if (on_interval) room -= spacing(limits.longest) / (1.0 + limits.relative);
        else room = (room - tolerance) / (1.0 + limits.relative);
    }
    // Only the offset is lengthened to the tolerance; step keeps its length for the test of later
    // fits.
    return ask(std::fabs(step) >= tolerance ? step : step > 0.0 ? tolerance : -tolerance);
}

// ---- Values and slopes ----

LineStatus SlopeMinimiser::start(double first_step, double f, double slope)
{
    if (!begin(first_step, f, slope)) return LineStatus::refused;
    before_last = b;
    slope_best = slope;
    return place();
}

void SlopeMinimiser::start_on_interval(double low, double high, double f, double slope)
{
    phase = Phase::search;
    on_interval = true;
    limits.longest = high;
    least_fall = slope_bound = 0.0;
    if (!std::isfinite(f) || !std::isfinite(slope)) {
        f = infinity;
        slope = 0.0;
    }
    // The sign of the slope picks the half: from 0 to 8 the search starts at 4 and goes on at 2 if
    // the slope is positive, otherwise at 6.
    const double h = 0.5 * (high - low);
    best = low + h;
    bracketed = slope > 0.0;
    a = bracketed ? -h : 0.0;
    fit_end = b = bracketed ? 0.0 : h + spacing(high);
    offset = step = bracketed ? -0.5 * h : 0.5 * h;
    // w coincides with the best point for now. The first keep gives it another offset before fit
    // divides by that.
    w = {0.0, f, slope};
    f_best = f;
    slope_best = slope;
    f0 = f + limits.absolute;
    room = before_last = h;
    tolerance = spacing(best);
}

LineStatus SlopeMinimiser::take(double f, double slope)
{
    if (!std::isfinite(f) || !std::isfinite(slope)) {
        f = infinity;
        slope = 0.0;
    }
    if (phase == Phase::search) {
        keep(f, slope);
        return propose();
    }
    const LineStatus status = go_on_closing(f, falls_to_limit());
    // On an interval judge may have gone back to the earlier point, whose slope must then stay.
    if (status == LineStatus::found && f_best == f) slope_best = slope;
    return status;
}

void SlopeMinimiser::keep(double f, double slope)
{
    if (f_best < f) {
        if (offset >= 0.0) {
            b = offset;
            bracketed = true;
        } else a = offset;
        w = {offset, f, slope};
        return;
    }
    // Here advance comes first, so the 0 given to an end below means the new best point.
    // slope_best still holds the old point's slope, which w needs before it is replaced.
    advance(f);
    w.slope = slope_best;
    slope_best = slope;
    if (slope > 0.0) {
        b = 0.0;
        bracketed = true;
    } else a = 0.0;
}

LineStatus SlopeMinimiser::propose()
{
    if (is_narrow() || may_end(std::fabs(slope_best) <= slope_bound)) return close(falls_to_limit());
    const Fit polynomial = fit();
    if (!choose_step(polynomial, default_step())) before_last = b - a;
    return place();
}

// Through the best two points and their slopes.
LineMinimiser::Fit SlopeMinimiser::fit()
{
    if (!(std::fabs(before_last) > tolerance)) return {};
    const double z = 3.0 * (f_best - w.f) / w.offset + slope_best + w.slope;
    // Dividing by the largest term keeps the squares from overflowing. For (x - 1)^2 with the best
    // point at 0 and w at 3, z = -1, size = 4, square = 0.5625 and root = 3; p = -12 and q = 12
    // give a step of 1.
    const double size = std::max({std::fabs(z), std::fabs(w.slope), std::fabs(slope_best)});
    const double square = size == 0.0 ? 0.0 : z / size * (z / size) - w.slope / size * (slope_best / size);
    // A negative square means that the cubic has no minimum. An infinite value leads to a NaN,
    // which is turned away as well.
    if (!(square >= 0.0)) return {};
    const double root = std::copysign(size * std::sqrt(square), w.offset);
    return tried(w.offset * (slope_best - z - root), 2.0 * root + w.slope - slope_best);
}

LineMinimiser::Default SlopeMinimiser::default_step() const
{
    if (!bracketed) return {std::min(-4.0 * w.offset, room), true};
    // Both known points lie on one side of the minimum. The step into the interval is shorter the
    // closer they are: b = 1 gives 0.5 with w at -1, but 0.05 with w at -0.01.
    if (a == 0.0 && w.offset < 0.0) return {geometric_middle(b, w.offset), true};
    if (b == 0.0 && w.offset > 0.0) return {geometric_middle(a, w.offset), true};
    return {middle()};
}

LineStatus SlopeMinimiser::place()
{
    if (room <= step) {
        step = room;
        room -= spacing(limits.longest) / (1.0 + limits.relative);
    }
    // A step of exactly 0 goes upwards here, but downwards in the search without slopes.
    return ask(std::fabs(step) >= tolerance ? step : step < 0.0 ? -tolerance : tolerance);
}

}  // namespace xel::optim
