/*
 * Keeps one integer per variable: a place from 1 to count while it is free, or a negative code for
 * the bound that holds it. place() derives these states from a point, while check() judges states
 * that are brought along. hold() and hold_blocked() take variables out along a step;
 * find_doubtful() picks or marks held ones that might leave. gather() and scatter() translate
 * between whole vectors and places, so a vector gathered earlier no longer fits once hold() or
 * release() has changed the places.
 */
#include "optim/small/free_set.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel::optim {

void complete_bounds(Xel_BoundKind kind, std::ptrdiff_t n, double lower[], double upper[])
{
    if (kind == Xel_Bounds) return;
    const bool equal = kind == Xel_BoundsEqual;
    // With Xel_BoundsEqual the first element is input and is copied to the rest, so it must be set
    // beforehand. Xel_BoundsZero gives 0 and 1e10, other kinds -1e10 and 1e10.
    if (lower != nullptr) std::fill_n(lower, n, equal ? lower[0] : kind == Xel_BoundsZero ? 0.0 : -no_bound);
    if (upper != nullptr) std::fill_n(upper, n, equal ? upper[0] : no_bound);
}

// ---- States ----

void FreeSet::place(double x[])
{
    count = constants = 0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        // A point beyond a bound gives a negative difference and so counts as at it. An infinite
        // bound has a reach of -1, which its infinite distance never meets.
        const bool low = x[i] - lower[i] <= reach(i, lower[i]), high = upper[i] - x[i] <= reach(i, upper[i]);
        if (!low && !high) {
            release(i);
            continue;
        }
        x[i] = low ? lower[i] : upper[i];
        state[i] = low ? at_lower : at_upper;
        if (is_fixed(i)) {
            state[i] = constant;
            ++constants;
        }
    }
}

void FreeSet::bring_onto_bounds(double x[]) const
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (!is_free(i)) x[i] = state[i] == at_upper ? upper[i] : lower[i];
}

FreeSet::Fit FreeSet::check(const double x[], double places[])
{
    // This runs over all variables before any state changes, so that after Fit::outside the states
    // are still the caller's.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (lower[i] - x[i] > reach(i, lower[i]) || x[i] - upper[i] > reach(i, upper[i])) return Fit::outside;

    Fit fit = Fit::good;
    count = constants = 0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (is_fixed(i)) {
            // A free variable turned constant leaves a gap in the places. That is why the test of
            // places is skipped for this result, and number() has to close the gap.
            if (state[i] >= 0) fit = Fit::frees_constants;
            state[i] = constant;
            ++constants;
        } else if (state[i] >= 0) {
            ++count;
            continue;
        }
        const bool low = std::fabs(x[i] - lower[i]) <= reach(i, lower[i]);
        const bool high = std::fabs(x[i] - upper[i]) <= reach(i, upper[i]);
        const bool right = state[i] == at_upper ? high
                         : state[i] == at_lower ? low
                                                : state[i] == constant && low && high;
        if (!right) return Fit::bad;
    }
    if (fit == Fit::frees_constants) return fit;
    // Each place must be taken once.
    std::fill_n(places, count, 0.0);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (state[i] < 0) continue;
        // With count 3, places 1, 3, 3 fail at the second 3. As there are count free variables,
        // places in range without repeats fill 1 to count.
        if (state[i] == 0 || state[i] > count || places[state[i] - 1] != 0.0) return Fit::bad;
        places[state[i] - 1] = 1.0;
    }
    return fit;
}

bool FreeSet::all_held_are_on_bounds(const double x[]) const
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_held(i) && x[i] != (state[i] == at_lower ? lower[i] : upper[i])) return false;
    return true;
}

void FreeSet::number()
{
    count = 0;
    // Only the sign of an old state matters: 5, -1, 2 become 1, -1, 2. Whatever is stored by the
    // old places is out of order then.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (state[i] >= 0) release(i);
}

void FreeSet::clear_marks()
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_marked(i)) state[i] -= mark;
}

// ---- Vectors ----

void FreeSet::gather(const double v[], double free[]) const
{
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_free(i)) free[state[i] - 1] = v[i];
}

void FreeSet::scatter(double factor, const double free[], double v[]) const
{
    for (std::ptrdiff_t i = 0; i < n; ++i) v[i] = is_free(i) ? factor * free[state[i] - 1] : 0.0;
}

double FreeSet::length(const double v[]) const
{
    ScaledSum sum;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_free(i)) sum.add(v[i]);
    return sum.norm();
}

double FreeSet::squared_products(const double g[], const double x[]) const
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_free(i)) sum += std::pow(g[i] * (x[i] != 0.0 ? x[i] : 1.0), 2);
    return sum;
}

// ---- Steps ----

bool FreeSet::is_blocked(std::ptrdiff_t i, const double x[], const double p[]) const
{
    // A p[i] of 0 counts as downwards, so only the lower bound can block such a variable.
    return p[i] > 0.0 ? upper[i] - x[i] <= reach(i, upper[i]) : x[i] - lower[i] <= reach(i, lower[i]);
}

double FreeSet::steps_to_bound(std::ptrdiff_t i, const double x[], const double p[]) const
{
    return bounded_quotient(p[i] > 0.0 ? upper[i] - x[i] : x[i] - lower[i], std::fabs(p[i]));
}

double FreeSet::room(const double x[], const double p[], double longest, double negligible) const
{
    // Held variables aren't skipped by state. They drop out if their p is 0, as scatter() writes
    // it, and negligible is positive.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (std::fabs(p[i]) >= negligible) longest = std::min(longest, steps_to_bound(i, x, p));
    return longest;
}

FreeSet::Held FreeSet::hold(std::ptrdiff_t i, double x[], const double p[])
{
    const double bound = p[i] > 0.0 ? upper[i] : lower[i];
    const Held held{state[i], x[i] != bound};
    x[i] = bound;
    state[i] = p[i] > 0.0 ? at_upper : at_lower;
    --count;
    // Holding place 2 among 1, 2, 3 leaves 1 and 2. Negative states are never above a place and
    // stay.
    for (std::ptrdiff_t j = 0; j < n; ++j) state[j] -= state[j] > held.place;
    return held;
}

bool FreeSet::hold_blocked(double x[], const double p[], double step)
{
    bool moved = false;
    // The places that hold() returns are dropped here, so the caller can't follow the removals one
    // by one.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (is_free(i) && (is_blocked(i, x, p) || steps_to_bound(i, x, p) < step)) moved |= hold(i, x, p).moved;
    return moved;
}

// ---- Release ----

bool FreeSet::is_decisive(double multiplier, const double g[], double error) const
{
    if (!(-multiplier > error)) return false;
    if (count == 0) return true;
    constexpr double clearly = 1.1;  // where all slopes are nearly equal, the last one held would leave again at once
    // The yardstick is the root mean square of the free slopes. Slopes 3 and 4 give 5 / 1.414 =
    // 3.54, times 1.1 about 3.89: a multiplier of -4 is decisive, -3.8 isn't.
    return -multiplier > clearly * length(g) / std::sqrt(count);
}

FreeSet::Doubtful FreeSet::find_doubtful(const double g[], double error)
{
    Doubtful found;
    double least = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (!is_held(i)) continue;
        const double value = multiplier(i, g);
        if (value > error) continue;
        // Marked states are -4 and -5, neither free nor held to the tests above, until
        // clear_marks() brings back -1 and -2.
        state[i] += mark;
        found.marked = true;
        if (value < least) {
            least = value;
            found.decisive = i;
        }
    }
    // One decisive variable makes the marks needless. Otherwise they stay on, and the caller has
    // to clear them.
    if (is_decisive(least, g, error)) {
        clear_marks();
        found.marked = false;
    } else found.decisive = -1;
    return found;
}

}  // namespace xel::optim
