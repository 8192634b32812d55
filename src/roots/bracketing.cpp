// Secant and rational steps inside a shrinking bracket, with bisection whenever they dawdle: J. C. P. Bus and
// T. J. Dekker, Two efficient algorithms with guaranteed convergence for finding a zero of a function, 1975.
#include "roots/bracketing.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"

namespace xel::roots {
namespace {

bool positive(double f) { return f > 0.0; }

}  // namespace

double ZeroTolerance::unit(double x) const
{
    return kind == absolute ? 1.0 : kind == relative ? std::fabs(x) : std::max(std::fabs(x), 1.0);
}

Bracketing BracketingSearch::advance(Resume& resume, const ZeroTolerance& tolerance, double& x, double& y, double& fx)
{
    const Resume reached = resume;
    if (reached == Resume::start || reached == Resume::start_with_values) b = x;
    if (reached == Resume::start) {
        resume = Resume::with_value_at_x;
        return Bracketing::found;
    }

    resume = Resume::ended;
    if (fx == 0.0) {
        y = x;
        return Bracketing::found;
    }
    // Where f is no number, neither side of the point is known to hold a zero.
    if (std::isnan(fx)) return Bracketing::no_improvement;

    switch (reached) {
        case Resume::start_with_values:
        case Resume::with_value_at_x:
            fb = fc = fx;
            a = y;
            scale = std::fabs(fx);
            x = a;
            y = b;
            resume = Resume::with_value_at_y;
            if (reached == Resume::with_value_at_x) return Bracketing::found;
            fx = c;
            return advance(resume, tolerance, x, y, fx);

        case Resume::with_value_at_y:
            if (positive(fx) == positive(fc)) return Bracketing::same_signs;
            fa = fx;
            root_of_precision = std::sqrt(precision);
            negligible = smallest;
            scale = std::max(scale, std::fabs(fx));
            pole = 0.0;
            restart_bracket();
            return propose(resume, tolerance, x, y);

        case Resume::with_value_at_iterate:
            fb = fx;
            watch_for_pole();
            if (positive(fb) == positive(fc)) restart_bracket();
            else steps_with_c = half_width == step ? 0.0 : std::trunc(steps_with_c + 0.1) + 1.0;
            return propose(resume, tolerance, x, y);

        case Resume::start:
        case Resume::ended:
            break;
    }
    return Bracketing::found;
}

// The zero lies between the last two points.
void BracketingSearch::restart_bracket()
{
    c = a;
    fc = fa;
    steps_with_c = 0.0;
}

void BracketingSearch::watch_for_pole()
{
    if (std::fabs(fb) * root_of_precision <= scale) pole = 0.0;
    else pole = pole == 0.0 ? 1.0 : -1.0;
}

Bracketing BracketingSearch::propose(Resume& resume, const ZeroTolerance& tolerance, double& x, double& y)
{
    if (std::fabs(fb) > std::fabs(fc)) {
        if (a != c) {
            d = a;
            fd = fa;
        }
        a = b;
        fa = fb;
        x = b = c;
        fb = fc;
        c = a;
        fc = fa;
    }

    const double unit = tolerance.unit(b);
    const double near_enough = 0.5 * tolerance.xtol * unit;
    // The ends are halved first, since the widest bracket has no finite width.
    half_width = 0.5 * c - 0.5 * b;
    const double distance = std::fabs(half_width);
    if (!(distance > 0.0)) return Bracketing::no_improvement;
    if (distance <= near_enough) {
        if (pole < 0.0) return Bracketing::probable_pole;
        x = b;
        y = c;
        return Bracketing::found;
    }
    if (!can_be_halved(unit)) return Bracketing::no_improvement;
    choose_step(near_enough);

    d = a;
    fd = fa;
    a = b;
    fa = fb;
    b += step;
    x = b;
    y = c;
    resume = Resume::with_value_at_iterate;
    return Bracketing::found;
}

// Far from 0 the ends can be neighbours long before an absolute tolerance is met; near 0, in a large unit of x, a
// bracket narrower than the precision is still a wide one. One end may be infinite.
bool BracketingSearch::can_be_halved(double unit) const
{
    const double middle = b + half_width, narrowest = 2.0 * precision * std::min(unit, std::fabs(b));
    return middle > std::min(b, c) && middle < std::max(b, c) && std::fabs(half_width) > narrowest;
}

// From b towards c, at least by the shortest step: to the zero of an interpolation if that lies in the nearer half of
// the bracket, else to its middle.
void BracketingSearch::choose_step(double shortest)
{
    step = half_width;
    if (steps_with_c >= 2.5) return;

    double numerator = (b - a) * fb, denominator = fa - fb;  // of the secant step
    if (steps_with_c > 1.5) {
        // The zero of the linear rational function through the last three points.
        slope_db = (fd - fb) / (d - b);
        slope_da = (fd - fa) / (d - a);
        numerator *= slope_da;
        denominator = slope_db * fa - slope_da * fb;
    }
    if (!std::isfinite(numerator) || !std::isfinite(denominator)) return;
    if (numerator < 0.0) {
        numerator = -numerator;
        denominator = -denominator;
    }
    shortest = std::copysign(shortest, half_width);
    if (numerator <= negligible || numerator <= denominator * shortest) step = shortest;
    else if (numerator < half_width * denominator) step = numerator / denominator;
    // Far from 0, such a step may leave b where it is.
    if (b + step == b) step = half_width;
}

}  // namespace xel::roots
