// Where the solvers for simple bounds stand, and when they are done.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "optim/small/descent_line.hpp"

namespace xel::optim {

// The caller's arrays.
struct BoundedPoint {
    double *lower, *upper, *x, *g;
};

struct BoundedProgress {
    double f = 0.0, old_f = 0.0;  // now, and before the last step
    double first_f = 0.0;         // at the start
    double x_norm = 0.0;
    double gradient2 = 0.0;             // the squared length of the free variables' part of the gradient
    double unitless2 = largest_double;  // the same for the products g_i x_i; known after a search that failed
    double step = 0.0, p_norm = 0.0;    // of the last search
    bool has_searched = false;
    bool was_cut = false;  // the last step was as long as steps may be

    double size() const { return 1.0 + std::fabs(f); }
    double gradient() const { return std::sqrt(gradient2); }
    // Of f, for x to this tolerance. Rounding errors are those of the largest values on the way.
    double negligible_fall(double tolerance) const
    {
        return std::max(tolerance * tolerance, 10.0 * precision) * std::max(std::fabs(f), std::fabs(first_f));
    }
    bool is_steep() const { return gradient2 > 0.01 * size() * size(); }
    bool falls_fast() const { return old_f - f > 0.1 * (1.0 + std::fabs(old_f)); }

    bool has_converged(double tolerance) const
    {
        return is_flat() ||
               (has_searched && !was_cut && step * p_norm < (tolerance + std::sqrt(precision)) * (1.0 + x_norm) &&
                is_level(tolerance));
    }
    // The same for a step that searched around a point.
    bool is_settled(double tolerance) const { return is_flat() || is_level(tolerance); }
    bool is_flat() const { return steepness2() < 1e-4 * precision; }
    bool is_level(double tolerance) const
    {
        constexpr double negligible = negligible_gradient_length * negligible_gradient_length;
        const double square = tolerance * tolerance;
        return std::fabs(old_f - f) < (square + precision) * size() && steepness2() < square + negligible;
    }
    // After a search that failed the gradient may be large for the units of the variables alone.
    double steepness2() const { return std::min(gradient2, unitless2) / (size() * size()); }
    // Before a variable leaves its bound: whether one of the last n that did has been of use. Rounding errors can make
    // the same ones leave and return for ever.
    bool releases_pay(std::ptrdiff_t n)
    {
        useless_releases = f < f_at_release - 10.0 * precision * size() ? 0 : useless_releases + 1;
        f_at_release = f;
        return useless_releases <= n;
    }
    double f_at_release = largest_double;
    std::ptrdiff_t useless_releases = 0;

    // After a search that failed: near a solution a step can be too short to be told from none.
    bool is_as_good(double tolerance) const
    {
        BoundedProgress full_step = *this;
        full_step.step = 1.0;
        return full_step.has_converged(tolerance);
    }
};

}  // namespace xel::optim
