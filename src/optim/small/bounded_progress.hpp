// Where the solvers for simple bounds stand, and when they seem to be done: looks around may still find a lower point.
// z is the gradient over the free variables, and its length is judged beside 1 + |F|:
//
//     may_believe            second derivatives tell how long the next step is
//     is_steep, falls_fast   so far from a minimum there is no need to ask whether it has_converged or, unless one was
//                            just reached, which bounds hold
//     has_converged          z is next to nothing (is_flat). Or the last step was short, F hardly fell on it, and z is
//                            small (is_level)
//     is_settled             the same, however long the last step was: after a search that failed, or to a lower point
//                            that a look around has found, its length tells nothing
//     negligible_fall        what a last look (last_look.hpp) has to find below F
//     releases_pay           variables that leave their bounds are of use
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "optim/small/descent_line.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

struct BoundedProgress {
    double f = 0.0, old_f = 0.0;  // now, and before the last step
    double first_f = 0.0;         // where the run began, or began anew
    double x_norm = 0.0;
    double gradient2 = 0.0;             // the squared length of the free variables' part of the gradient
    double unitless2 = largest_double;  // the same for the products g_i x_i; known after a search that failed
    double step = 0.0, p_norm = 0.0;    // of the last search
    double callers_p_norm = 0.0;        // in the caller's units
    bool has_searched = false;
    bool had_room = true;   // for a step
    bool was_cut = false;   // the last step was as long as steps may be
    double promised = 0.0;  // the fall of F on the last step that its slope and second derivatives told

    double callers_step_length() const { return step * callers_p_norm; }
    double size() const { return size_from_one(f); }
    double gradient() const { return std::sqrt(gradient2); }
    // The fall of f that is negligible, for x to this tolerance.
    double negligible_fall(double tolerance) const
    {
        return std::max(tolerance * tolerance * std::fabs(f), errors_of_value(f));
    }
    bool is_steep() const
    {
        constexpr double tenth2 = 0.01;
        return gradient2 > tenth2 * size() * size();
    }
    bool falls_fast() const
    {
        constexpr double tenth = 0.1;
        return old_f - f > tenth * size_from_one(old_f);
    }

    // Each variable may explain all of F, as in a sum of squares, and errors a little more. Steps that promise more end
    // on a plain, as that to the best price from where hardly anybody minds it. And the last step has all but kept its
    // promise.
    bool may_believe(double promise, Integer variables) const
    {
        constexpr double nearly_all = 0.9;
        return nearly_all * promise <= variables * std::fabs(f) && old_f - f >= nearly_all * promised;
    }

    // F is so much smaller than it was that intervals for differences which suited it there see nothing any more. Where
    // it falls less, as in steep valleys, the old ones do better.
    bool has_collapsed() const
    {
        constexpr double next_to_nothing = 3e-7;
        return size() < next_to_nothing * size_from_one(first_f);
    }

    bool has_converged(double tolerance) const
    {
        const double negligible = (tolerance + std::sqrt(precision)) * size_from_one(x_norm);
        return is_flat() || (has_searched && step * p_norm < negligible && is_level(tolerance));
    }
    bool is_settled(double tolerance) const { return is_flat() || is_level(tolerance); }
    bool is_flat() const
    {
        constexpr double next_to_nothing2 = 1e-4 * precision;  // a hundredth of half the digits of F
        return steepness2() < next_to_nothing2;
    }
    bool is_level(double tolerance) const
    {
        // Searches end where falls drown in rounding errors. Where F curves 3e4 times as much as it is large, these
        // leave a slope somewhat longer than one that counts as zero. With ten times its square, floors of valleys
        // would seem settled, and e04jbc would creep on from one lower point that a look around finds to the next.
        constexpr double negligible = 3.0 * negligible_gradient_length * negligible_gradient_length;
        const double square = tolerance * tolerance;
        return std::fabs(old_f - f) < (square + precision) * size() && steepness2() < square + negligible;
    }
    // After a search that failed the gradient may be large for the units of the variables alone.
    double steepness2() const { return std::min(gradient2, unitless2) / (size() * size()); }
    // Before a variable leaves its bound: whether one of the last n that did has been of use. Rounding errors can make
    // the same ones leave and return for ever, with f as high as before now and then.
    bool releases_pay(std::ptrdiff_t n)
    {
        useless_releases = f < f_at_release - errors_of_value(f) ? 0 : useless_releases + 1;
        f_at_release = std::min(f_at_release, f);
        return useless_releases <= n;
    }
    double f_at_release = largest_double;  // the lowest
    std::ptrdiff_t useless_releases = 0;
};

}  // namespace xel::optim
