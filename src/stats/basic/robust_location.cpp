#include "stats/basic/robust_location.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

// The scale at which chi of the residuals has the mean it should have.
double next_scale(const LocationProblem& p, double beta, double scale, const double residuals[])
{
    // Only the squares of least squares have no bound.
    const bool bounded = p.psi.kind != Psi::least_squares;
    const double unit = bounded ? 1.0 : unit_for_squares(largest_size(p.n, residuals) / scale);
    double sum = 0.0;
    for (Integer i = 0; i < p.n; ++i) sum += chi(p.psi.kind, residuals[i] / scale / unit, p.chi_bound);
    return sum == 0.0 ? 0.0 : scale * std::sqrt(sum / ((p.n - 1.0) * beta)) * unit;
}

// How large a change may still be. The tolerance is an absolute one for scales up to 1, unless that would hide the
// data.
double allowed_change(double tolerance, double scale)
{
    constexpr double least_digits = 100.0;
    return scale > 1.0 || scale < least_digits * tolerance ? tolerance * scale : tolerance;
}

// The location counts from the origin.
Integer iterate_location(const LocationProblem& p, double origin, LocationEstimates& e)
{
    const auto store_residuals = [&] {
        for (Integer i = 0; i < p.n; ++i) e.residuals[i] = p.x[i] - origin - e.location;
    };
    // Some of the psi functions ignore what is far off, and a NaN would count as that.
    if (std::any_of(p.x, p.x + p.n, [](double value) { return std::isnan(value); })) e.location = e.scale = NAN;

    const double beta = p.psi.kind == Psi::least_squares ? 0.5 : mean_of_chi(p.chi_bound);
    for (e.steps = 1;; ++e.steps) {
        store_residuals();
        if (e.scale == 0.0) return XE_ESTIM_SIGMA_ZERO;
        const double scale = p.scale_too ? next_scale(p, beta, e.scale, e.residuals) : e.scale;
        if (scale == 0.0) return XE_ESTIM_SIGMA_ZERO;

        double sum = 0.0;
        bool all_zero = true;
        for (Integer i = 0; i < p.n; ++i) {
            const double bounded = scale * p.psi(e.residuals[i] / scale);
            sum += bounded;
            all_zero = all_zero && bounded == 0.0;
        }
        const double step = sum / p.n, change = std::fabs(scale - e.scale);
        const double allowed = allowed_change(p.tolerance, scale);
        e.location += step;
        e.scale = scale;
        const bool goes_on = std::fabs(step) >= allowed || change >= allowed;  // not after a NaN
        if (goes_on && e.steps < p.most_steps) continue;
        store_residuals();
        return all_zero ? XE_WINS_RES_ZERO : goes_on ? XE_TOO_MANY : XE_NOERROR;
    }
}

}  // namespace

Integer estimate_location(const LocationProblem& problem, LocationEstimates& estimates)
{
    const double origin = gauge_for(problem.n, problem.x).origin;
    estimates.location -= origin;
    const Integer code = iterate_location(problem, origin, estimates);
    estimates.location += origin;
    return code;
}

TrimmedMeans trimmed_means(Integer n, const double sorted[], Integer k)
{
    if (std::isnan(sorted[n - 1])) return {NAN, NAN, NAN, NAN};
    const double *const first = sorted + k, *const last = sorted + (n - k);
    const double origin = Extent{*first, last[-1]}.origin();
    const double kept = n - 2.0 * k;
    // What the values left out count for: nothing where there are none, even if the ends are infinite.
    const auto in_place = [k](double low, double high) { return k == 0 ? 0.0 : k * low + k * high; };
    double sum = 0.0;
    for (const double* value = first; value != last; ++value) sum += *value - origin;
    const double trimmed = sum / kept, winsorized = (sum + in_place(*first - origin, last[-1] - origin)) / n;
    TrimmedMeans means{origin + trimmed, origin + winsorized, 0.0, 0.0};
    if (kept == 1.0) return means;

    const auto variance = [&](double mean) {
        const auto square = [=](double value) { return (value - origin - mean) * (value - origin - mean); };
        double squares = in_place(square(*first), square(last[-1]));
        for (const double* value = first; value != last; ++value) squares += square(*value);
        return squares / n / n;
    };
    means.trimmed_variance = variance(trimmed);
    means.winsorized_variance = variance(winsorized);
    return means;
}

}  // namespace xel::stats
