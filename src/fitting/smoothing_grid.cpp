// Bicubic smoothing splines for values on a grid (P. Dierckx).
#include "fitting/smoothing_grid.hpp"

#include <algorithm>
#include <cmath>

#include "fitting/grid_fit.hpp"
#include "fitting/smoothing_parameter.hpp"

namespace xel::fitting {
namespace {

// Adds knots in the direction that needs fewer of them, as long as there is room. Returns false where no knot has a
// place.
bool add_grid_knots(GridFit& fit, std::ptrdiff_t most_x, std::ptrdiff_t most_y, double excess, double tolerance,
                    GridHistory& history)
{
    // A direction without interior knots gets one, as there is no earlier step to go by. Otherwise
    // the last step sets the pace: after 4 knots that took 10 off the sum, with 5 still to go, 5 /
    // 10 * 4 gives 2.
    const auto wanted = [&](const KnotLine& line, const GridHistory::Direction& direction) {
        return line.n == 8 ? 1 : knots_to_add(direction.last_added, excess, direction.reduction, tolerance);
    };
    const std::ptrdiff_t along_x = wanted(fit.x, history.x), along_y = wanted(fit.y, history.y);
    // A tie goes to x unless x had the last turn, so equal directions alternate. A direction
    // without room then yields; the caller has already returned where both are full.
    bool in_x = along_x < along_y || (along_x == along_y && history.last_direction >= 0);
    if (fit.x.n == most_x) in_x = false;
    if (fit.y.n == most_y) in_x = true;
    // The second pass tries the other direction, where the first has no interval that can take a
    // knot.
    for (const bool other : {false, true}) {
        const bool x_now = in_x != other;
        KnotLine& line = x_now ? fit.x : fit.y;
        const std::ptrdiff_t count = x_now ? along_x : along_y;
        if (!line.add_knots(count, x_now ? most_x : most_y)) continue;
        (x_now ? history.x : history.y).last_added = count;
        history.last_direction = x_now ? -1 : 1;
        return true;
    }
    return false;
}

}  // namespace

Smoothing fit_smoothing_grid(const GridData& data, double s, std::ptrdiff_t most_x, std::ptrdiff_t most_y,
                             Xel_2dSpline& spline, GridHistory& history, double& squares)
{
    const std::ptrdiff_t full_x = interpolating_knots(data.mx), full_y = interpolating_knots(data.my);
    most_x = std::min(most_x, full_x);
    most_y = std::min(most_y, full_y);
    GridFit fit(data.mx, data.x, spline.lamda, most_x, data.my, data.y, spline.mu, most_y, data.f, spline.c);
    if (!fit) return Smoothing::no_memory;

    if (s == 0.0) {
        fit.x.interpolate();
        fit.y.interpolate();
    } else {
        fit.x.n = spline.nx;
        fit.y.n = spline.ny;
        // Going on makes sense only where s is less than what the polynomial leaves, and needs
        // knots that belong to these data. A clear history has the sum 0, so it starts over here.
        if (!(s < history.polynomial_squares && fit.x.are_usable(most_x) && fit.y.are_usable(most_y))) {
            fit.x.n = fit.y.n = 8;
            history = {};
        }
        fit.x.count_inner();
        fit.y.count_inner();
    }

    const double tolerance = 0.001 * s;
    const auto take = [&](Smoothing outcome) {
        spline.nx = static_cast<Integer>(fit.x.n);
        spline.ny = static_cast<Integer>(fit.y.n);
        return outcome;
    };
    const auto excess_at = [&](double p) {
        squares = fit.fit(p) ? fit.residuals() : NAN;
        return squares - s;
    };
    double excess;
    for (;;) {
        fit.x.set_end_knots();
        fit.y.set_end_knots();
        // -1 stands for an infinite parameter: plain least squares, the lowest sum these knots
        // allow.
        excess = excess_at(-1.0);
        const bool is_polynomial = fit.x.n == 8 && fit.y.n == 8;
        if (is_polynomial && s > 0.0) history.polynomial_squares = squares;
        if (std::fabs(excess) < tolerance || (is_polynomial && excess < 0.0)) return take(Smoothing::done);
        if (excess < 0.0) break;
        // Must come before the test for room: most_x and most_y may equal the full counts, and an
        // interpolating spline is a success.
        if (fit.x.n == full_x && fit.y.n == full_y) {
            if (!std::isfinite(squares)) return take(Smoothing::no_parameter);
            squares = 0.0;  // what is left is rounding
            return take(Smoothing::done);
        }
        if (fit.x.n == most_x && fit.y.n == most_y) return take(Smoothing::too_many_knots);

        // The drop is credited to the direction that got the last knots. previous_squares stays in
        // the history, so this also holds for the first fit of a later call.
        if (history.last_direction != 0)
            (history.last_direction < 0 ? history.x : history.y).reduction = history.previous_squares - squares;
        history.previous_squares = squares;
        if (!add_grid_knots(fit, most_x, most_y, excess, tolerance, history)) return take(Smoothing::no_parameter);
        if (fit.x.n == full_x) fit.x.interpolate();
        if (fit.y.n == full_y) fit.y.interpolate();
    }
    // The parameter 0 gives the polynomial and an infinite one the least squares fit; s lies
    // between their sums.
    bool found = find_smoothing_parameter(history.polynomial_squares - s, excess, 1.0, tolerance, excess_at);
    // The search fails only where rounding errors hide so small a sum. By least squares these knots have met it.
    if (!found) found = excess_at(-1.0) <= 0.0;
    return take(found ? Smoothing::done : Smoothing::no_parameter);
}

}  // namespace xel::fitting
