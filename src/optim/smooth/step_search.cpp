/*
 * Runs a line search as a state machine: start sets the interval and the first step, and has to
 * come before take, which gets the value at each step until done. take makes that step the best
 * one or an end of the interval and lets judge or judge_descent end the search. Otherwise
 * next_offset weighs the polynomial of fit against the fallback of safe_offset, and place settles
 * the step. The positions a, b, w and v are offsets from best_step, so advance has to shift them
 * when that moves.
 */
#include "optim/smooth/step_search.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/finite.hpp"
#include "frame/text.hpp"
#include "optim/smooth/sizes.hpp"
#include "xel/internal/frame.h"

namespace xel::optim {
namespace {

constexpr double growth = 5.0;   // of steps away from the best one, while no end is known
constexpr Integer patience = 3;  // with an end that stays where it is, in values

// Between two ends of which one may be far nearer: the geometric mean keeps to the size of the nearer one.
double geometric_middle(double near, double far)
{
    // Both forms give half of near where the two are equal. For near = 1 and far = 100 the first
    // gives 5 * 0.11 / 11 = 0.05; for near = 100 and far = 1 the second gives 5. Separate roots
    // keep the product from overflowing.
    return near <= far ? 5.0 * near * (0.1 + near / far) / 11.0 : 0.5 * std::sqrt(near) * std::sqrt(far);
}

}  // namespace

void StepSearch::start(double first_step)
{
    values = same_a = same_b = 0;
    best_step = a = 0.0;
    best_f = f_at_a = f0;
    best_slope = slope0;
    improved = moved = bracketed = extrapolates = flat = false;
    w = v = {};
    done = !(longest > least && slope0 < 0.0);
    ending = done ? StepEnding::refused : StepEnding::none;
    if (done) return;

    cramped = longest <= absolute;
    margin = spacing(longest);
    b = longest + margin;
    factor = growth;
    const bool falls_clearly = fair_part * std::fabs(slope0) * longest > 2.0 * noise;
    // At this step the promised fall, fair_part * |slope0| * step, is just 2 * noise. There the
    // second test of falls_enough becomes f - f0 <= -noise, which is its first one without slopes,
    // so the two join without a jump.
    unsure_below = falls_clearly ? -2.0 * noise / (fair_part * slope0) : longest;
    offset = first_step;
    place(absolute);
    if (traces) trace_start();
}

void StepSearch::take(double f, double slope)
{
    if (!is_finite(f) || (uses_slopes && !is_finite(slope))) {
        // Infinity is no better than a finite best value, so the step is rejected and becomes an
        // end of the interval.
        f = std::numeric_limits<double>::infinity();
        slope = 0.0;
    }
    ++values;
    ++same_a;
    ++same_b;
    if (!bracketed) {
        margin = spacing(longest);
        b = longest - best_step + margin;
    }

    // Has to be asked before advance shifts v and best_f. flat, too, compares with the best value
    // before this one.
    const bool was_flat = best_ones_are_flat();
    flat = std::fabs(f - best_f) <= noise;
    improved = is_better(f, slope);
    const bool stays_flat = !uses_slopes && !judges_descent && !improved && was_flat && f - best_f < noise;
    if (improved) advance(f, slope);
    else if (!stays_flat) reject(f, slope);

    double apart = spacing(best_step);
    ending = judges_descent ? judge_descent(apart) : judge(stays_flat, apart);
    done = ending != StepEnding::none;
    if (traces) trace(f, slope, apart);
    if (done) return;
    offset = next_offset(apart);
    place(apart);
}

// ---- The points known ----

bool StepSearch::falls_enough(double at, double f) const
{
    if (at <= unsure_below) return f - f0 <= (uses_slopes ? noise : -noise);
    return f - f0 - fair_part * at * slope0 <= noise;
}

bool StepSearch::is_better(double f, double slope) const
{
    if (judges_descent && !falls_enough(step, f)) return false;
    if (uses_slopes && flat) return std::fabs(slope) <= std::fabs(best_slope);
    return judges_descent ? f <= best_f - noise : f < best_f;
}

bool StepSearch::beats(double f, const Point& other) const
{
    return judges_descent ? f <= other.f + noise : f < other.f;
}

// The step taken last becomes the best one, from which offsets count.
void StepSearch::advance(double f, double slope)
{
    // Both offsets still count from the old best step here. With that at 1, w at 3 and the new
    // best at 1.5, offset is 0.5 and lies between; v then gets 2 - 0.5 = 1.5 and w gets -0.5.
    const bool between = w.known && (offset > 0.0 ? offset <= w.offset : w.offset <= offset);
    if (w.known) v = {true, w.offset - offset, w.f, w.slope};
    w = {true, -offset, best_f, best_slope};
    best_f = f;
    best_slope = slope;
    best_step = step;
    a -= offset;
    b -= offset;
    moved = true;

    // With slopes one end of the interval is always the best step itself.
    if (uses_slopes ? slope > 0.0 : offset < 0.0) {
        // With slopes, a function that rises at the new best step has its minimum before it.
        // Without them, a better step further back makes the old best one the upper end.
        b = uses_slopes ? 0.0 : w.offset;
        same_b = 0;
        bracketed = true;
    } else {
        a = uses_slopes ? 0.0 : w.offset;
        f_at_a = w.f;
        same_a = 0;
    }
    extrapolates = uses_slopes ? (w.offset < 0.0 && slope < 0.0) || (w.offset > 0.0 && slope > 0.0) : !between;
}

// The step taken last becomes an end of the interval.
void StepSearch::reject(double f, double slope)
{
    if (uses_slopes ? offset <= 0.0 : offset < 0.0) {
        a = offset;
        f_at_a = f;
        same_a = 0;
    } else {
        b = offset;
        same_b = 0;
        bracketed = true;
    }
    if (!uses_slopes) return remember(f);
    if (!w.known || beats(f, w) || !extrapolates) {
        w = {true, offset, f, slope};
        extrapolates = false;
    }
}

// Remembers the rejected step as the second or third best step, if it is.
void StepSearch::remember(double f)
{
    const Point last{true, offset, f, 0.0};
    const bool between = w.known && (offset > 0.0 ? offset <= w.offset : w.offset <= offset);
    if (!w.known) {
        w = last;
    } else if (beats(f, w)) {
        v = w;
        w = last;
        if (moved) extrapolates = between;
    } else if (!moved) {
        w = last;
    } else if (!v.known || beats(f, v) || !extrapolates) {
        if (v.known && between) w = v;
        v = last;
    }
}

// ---- The end ----

bool StepSearch::meets_target() const
{
    if (uses_slopes) return std::fabs(best_slope) <= target_slope;
    // Without slopes the mean slope from a to the best step stands in, where a is negative: a fall
    // of 0.04 over a = -0.5 meets a target of 0.1, as 0.04 <= 0.05.
    return std::fabs(f_at_a - best_f) <= -a * target_slope;
}

// Nothing better than 0 as far apart as steps are: they get closer, while that promises anything.
bool StepSearch::exhausts_start(double& apart)
{
    // Called only while the best step is 0, where spacing is absolute alone, so the cut holds for
    // later steps too. With least = 0.0005 and w.f clearly off f0, 0.01 becomes 0.001 and the
    // search goes on; the next call gives 0.0001 and ends it.
    apart *= 0.1;
    absolute = apart;
    return std::fabs(w.f - f0) <= noise || apart <= least;
}

StepEnding StepSearch::judge(bool stays_flat, double& apart)
{
    const bool is_found = moved && meets_target();
    const bool is_closed = is_tight(b - a, apart) && (moved || exhausts_start(apart));
    if (!(has_most_values() || stays_flat || is_negligible() || is_closed || is_found)) return StepEnding::none;

    if (is_negligible()) return StepEnding::negligible;
    if (is_found) return best_step < longest ? StepEnding::found : StepEnding::found_longest;
    if (moved) return StepEnding::improved;
    return has_most_values() ? StepEnding::too_many_values : cramped ? StepEnding::no_room : StepEnding::no_improvement;
}

StepEnding StepSearch::judge_descent(double& apart)
{
    const bool falls = falls_enough(best_step, best_f);
    const bool is_flat = !uses_slopes && best_ones_are_flat() && (falls || (!moved && b <= unsure_below));
    // Without slopes each end has to be within 2 * apart of the best step. With slopes one end is
    // that step itself, so the width says the same.
    const bool converged =
        is_tight(uses_slopes ? b - a : std::max(-a, b), apart) || is_flat || (moved && falls && meets_target());

    if (converged && moved) return step == longest ? StepEnding::found_longest : StepEnding::found;
    if (!has_most_values() && !is_negligible() && !(converged && exhausts_start(apart))) return StepEnding::none;
    if (moved && !is_negligible()) return StepEnding::improved;
    return !moved && cramped ? StepEnding::no_room
         : is_negligible()   ? StepEnding::negligible
                             : StepEnding::no_improvement;
}

// ---- The next step ----

// The step to the minimum of the polynomial through what is known at the best step and at w, or at v as well.
StepSearch::Fit StepSearch::fit() const
{
    Fit fit{0.0, 0.0, a, b};
    if (!uses_slopes) {
        const double to_w = (w.f - best_f) / w.offset;
        if (v.known && moved) {
            const double to_v = (v.f - best_f) / v.offset;
            // The minimum of the parabola comes from two mean slopes. For values 1 at the best
            // step, 4 at w = -1 and 4 at v = 3, to_w is -3 and to_v is 1; s = -8 and q = 8 then
            // give the offset -1 * -1 = 1.
            fit.s = to_v - v.offset / w.offset * to_w;
            fit.q = 2.0 * (to_v - to_w);
        } else {
            // With only one other point in use, slope0 supplies the third condition: at w if the
            // search has moved, as w is then step 0, and at the best step if it hasn't.
            fit.s = moved ? slope0 - 2.0 * to_w : slope0;
            fit.q = 2.0 * (slope0 - to_w);
        }
    } else if (flat) {
        fit.s = best_slope;
        fit.q = best_slope - w.slope;
    } else {
        // The square root of z^2 - best_slope * w.slope, without overflow.
        const double z = 3.0 * (best_f - w.f) / w.offset + best_slope + w.slope, size = std::fabs(z);
        const double mean = std::sqrt(std::fabs(best_slope)) * std::sqrt(std::fabs(w.slope));
        const bool opposite = (best_slope < 0.0 && w.slope > 0.0) || (best_slope > 0.0 && w.slope < 0.0);
        if (!opposite && size < mean) return fit;  // the cubic has no minimum
        const double root =
            std::copysign(opposite ? std::hypot(z, mean) : std::sqrt(size - mean) * std::sqrt(size + mean), w.offset);
        fit.s = best_slope - z - root;
        fit.q = best_slope - w.slope - 2.0 * root;
    }
    return fit;
}

// Where no fit can be trusted. It also says how far one can.
double StepSearch::safe_offset(Fit& fit)
{
    const auto confine = [&](double x) {
        (x <= 0.0 ? fit.low : fit.high) = x;
        return x;
    };
    // An end that stays where it is, time after time, pulls the fits towards it.
    const auto hurry = [&] {
        const bool is_stuck = same_a >= patience || same_b >= patience;
        // From 1 the factor goes to 0.2 and 0.04 while an end is stuck, and back to 1 once neither
        // is. Scaling s pulls the fitted step towards the best one by as much.
        factor = is_stuck ? factor / growth : 1.0;
        if (is_stuck) fit.s *= factor;
    };

    const double middle = 0.5 * (a + b);
    if (!bracketed) {
        // With the best step 1, w at 0, longest = 10 and the first factor, x is 5. That caps the
        // fit at step 6, and the factor rises to 25 for the next time.
        const double x = -factor * w.offset;
        if (best_step + x < longest) factor *= growth;
        return fit.high = x;
    }
    if (uses_slopes) {
        if (extrapolates) return confine(std::copysign(geometric_middle(b - a, std::fabs(w.offset)), -w.offset));
        hurry();
        return middle;
    }
    if (!v.known || !moved) return extrapolates ? -w.offset : 0.1 * w.offset;

    double far = w.offset < 0.0 ? b : a;
    if (!extrapolates) {
        hurry();
        far = same_b >= patience ? b : same_a >= patience ? a : middle > 0.0 ? b : a;
    }
    const double distance = std::fabs(far);
    const double x = std::copysign(geometric_middle(distance, b - a - distance), far);
    return extrapolates ? confine(x) : x;
}

double StepSearch::next_offset(double apart)
{
    Fit next = fit();
    const double safe = safe_offset(next);
    // With q > 0 the bounds can be tested before anything is divided: s = -1, q = -2 and w.offset
    // = 3 become 1, 2 and 3, and the offset 1.5 passes if 2 * low <= 3 <= 2 * high. A NaN or q = 0
    // fails that test and leaves the step to safe_offset.
    if (next.q < 0.0) {
        next.q = -next.q;
        next.s = -next.s;
    }
    const double scaled = next.s * w.offset;
    if (!(next.q > 0.0 && next.q * next.low <= scaled && scaled <= next.q * next.high)) return safe;
    return std::fabs(scaled) >= next.q * apart ? next.s / next.q * w.offset : 0.0;
}

// Far enough from the steps known.
void StepSearch::place(double apart)
{
    step = best_step + offset;
    if (!bracketed && step >= longest - margin) {
        bracketed = true;
        offset = longest - best_step;
        step = longest;
        return;
    }
    const bool is_near_end = !(offset > a + apart && offset < b - apart);
    // A step too close to an end goes next to the best one, on the side with more room: for a =
    // -0.1, b = 0.5 and apart = 0.05 an offset of 0.48 becomes 0.05.
    if (is_near_end || (!uses_slopes && std::fabs(offset) < apart)) offset = a + b > 0.0 ? apart : -apart;
    step = best_step + offset;
}

// ---- Traces ----

void StepSearch::trace_start() const
{
    x04aaz(judges_descent ? "\n" : uses_slopes ? "e04uck:\n" : "e04ucj:\n");
    x04aaz(Text("f0 = %14.6e  g0 = %14.6e  alfmax = %14.6e  epsaf = %14.6e\n", f0, slope0, longest, noise));
    x04aaz(Text("tolabs = %14.6e  tolrel = %14.6e  targtg = %14.6e  crampd = %1ld\n", absolute, relative, target_slope,
                cramped));
    x04aaz("----------------------------------------\n");
}

// Runs before the next step is chosen, so that step is still the one just taken. Offsets are
// printed as steps, with best_step added.
void StepSearch::trace(double f, double slope, double apart) const
{
    x04aaz(judges_descent ? "\n" : uses_slopes ? "e04uck:\n" : "e04ucj:\n");
    x04aaz(Text("alfa = %14.6e  ftry = %14.6e  gtry = %14.6e\n", step, f, slope));
    x04aaz(Text("a = %14.6e  b = %14.6e  b - a = %14.6e  tol = %14.6e\n", best_step + a, best_step + b, b - a, apart));
    x04aaz(Text("numf = %1ld  nsamea = %1ld  nsameb = %1ld\n", values, same_a, same_b));
    x04aaz(Text("braktd = %1ld  extrap = %1ld  closef = %1ld  imprvd = %1ld  inform = %1ld\n", bracketed, extrapolates,
                flat, improved, static_cast<Integer>(ending)));
    x04aaz(Text("alfbst = %14.6e  fbest = %14.6e  gbest = %14.6e\n", best_step, best_f, best_slope));
    if (w.known) x04aaz(Text("alfaw = %14.6e  fw = %14.6e  gw = %14.6e\n", best_step + w.offset, w.f, w.slope));
    if (v.known) x04aaz(Text("alfav = %14.6e  fv = %14.6e\n", best_step + v.offset, v.f));
    x04aaz("----------------------------------------\n");
}

}  // namespace xel::optim
