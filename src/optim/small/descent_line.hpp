// The line along which a solver searches for its next point, x + step * p.
//
//     DescentLine line{.f = f, .slope = dot(n, g, p), .x_norm = ..., .p_norm = ..., .g_norm = ...};
//     const LineOutcome found = search_line<SlopeMinimiser>(line, line.limits(eta, longest), 1.0, evaluate, keep);
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "optim/options/members.hpp"
#include "optim/small/line_minimiser.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

struct DescentLine {
    double f, slope;  // at x
    double x_norm, p_norm, g_norm;

    // How closely steps up to the longest one are told apart: as closely as values with rounding errors allow.
    LineLimits limits(double eta, double longest) const
    {
        const double noise = errors_of_value(f), share = noise / size_from_one(f);
        const double cosine = bounded_quotient(slope, p_norm * g_norm);
        const double relative = bounded_quotient(share, std::sqrt(share) - eta * cosine);
        const double absolute = bounded_quotient(noise, std::sqrt(noise) - bounded_quotient(slope, p_norm));
        return {
            .relative = std::max(relative, precision),
            .absolute = bounded_quotient(std::max(relative * x_norm + absolute, precision * (1.0 + x_norm)), p_norm),
            .eta = eta,
            .longest = longest};
    }
};

// The step that would reach the value expected at the solution if the function were quadratic, or 1. unset_number: none
// is expected.
inline double first_trial(double f, double expected, double slope, double longest)
{
    const double fall = expected == unset_number ? 0.0 : std::fabs(f - expected);
    return std::min(longest, fall >= precision && 2.0 * fall <= -slope ? -2.0 * fall / slope : 1.0);
}

struct LineOutcome {
    LineStatus status;
    double step, f;

    explicit operator bool() const { return status == LineStatus::found; }
    bool stopped() const { return status == LineStatus::wants_value; }  // by the caller's function
};

// evaluate(step, f, slope) returns false when the caller's function asks for an end. keep() is called when the last
// point is the best so far, or may be taken in place of that; so what was kept last belongs to the step that is found.
template <class Search, class Evaluate, class Keep>
LineOutcome search_line(const DescentLine& line, const LineLimits& limits, double first_step, Evaluate&& evaluate,
                        Keep&& keep)
{
    Search search;
    search.limits = limits;
    Integer values = 0;
    LineStatus status = search.start(first_step, line.f, line.slope);
    while (status == LineStatus::wants_value) {
        // Towards slopes that don't belong to the function it could creep for ever.
        constexpr Integer most_values = 100;
        if (values >= most_values && search.phase == LineMinimiser::Phase::search) {
            status = search.f_best < line.f ? LineStatus::found : LineStatus::no_decrease;
            break;
        }
        double f = 0.0, slope = 0.0;
        ++values;
        if (!evaluate(search.next(), f, slope)) break;
        const bool is_best = std::isfinite(f) && std::isfinite(slope) && f <= search.f_best;
        if (is_best || search.phase != LineMinimiser::Phase::search) keep();
        if constexpr (requires { search.take(f); }) status = search.take(f);
        else status = search.take(f, slope);
    }
    return {status, search.best, search.f_best};
}

}  // namespace xel::optim
