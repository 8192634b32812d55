#include "stats/regression/smoothing_choice.hpp"

#include <algorithm>
#include <cmath>

#include "optim/small/interval_minimum.hpp"
#include "roots/bracketing.hpp"

namespace xel::stats {
namespace {

// The rho up to u for which the fit has the degrees of freedom wanted. They fall as rho grows.
Integer search_degrees_of_freedom(SmoothingSpline& spline, double wanted, double u, double tol, Integer most_fits,
                                  double& rho)
{
    roots::BracketingSearch search{};
    roots::Resume resume = roots::Resume::start;
    double other = u, excess = 0.0;
    rho = 0.0;
    for (Integer fits = 0;; ++fits) {
        const roots::Bracketing outcome =
            search.advance(resume, {tol, roots::ZeroTolerance::mixed}, rho, other, excess);
        if (resume == roots::Resume::ended)
            return outcome == roots::Bracketing::same_signs     ? XE_G10AC_DF_RHO
                 : outcome == roots::Bracketing::no_improvement ? XE_G10AC_DF_TOL
                                                                : XE_NOERROR;
        if (fits > most_fits) return XE_G10AC_ACC;
        excess = wanted - spline.criterion(SplineCriterion::degrees_of_freedom, rho);
    }
}

constexpr double near_interpolation = 3.0;  // so few degrees of freedom are left for the errors

// Where to look for the least value. The parameter matters by its order of magnitude, and there may be a valley for the
// curve and others for the straight line and for interpolation: so a first look goes over all orders, with up to half
// of the fits.
struct Valley {
    double low, high, value;
};
struct Valleys {
    Valley lowest;
    Valley of_curve;  // the lowest one that leaves enough for the errors, also at u; its value may be infinite
};
template <class Function>
Valleys find_valleys(const SmoothingSpline& spline, Function&& value, double u, Integer looks_per_order,
                     Integer most_fits)
{
    constexpr double least = 0.01, none = HUGE_VAL;  // all but interpolation
    const double looks = looks_per_order * std::ceil(std::log10(u / least));
    const auto steps = static_cast<Integer>(std::min(looks, (most_fits - 4) / 2.0));
    Valleys found{{0.0, u, none}, {0.0, u, none}};
    if (steps < 2) return found;
    const double ratio = std::pow(u / least, 1.0 / steps);
    double before = none, last = none, last_freedom = 0.0;
    for (Integer k = 0; k <= steps; ++k) {
        const double at = u * std::pow(ratio, -k), here = value(at), freedom = spline.residual_freedom();
        if (k == 0 || here < found.lowest.value)
            found.lowest = {k == steps ? 0.0 : at / ratio, std::min(at * ratio, u), here};
        const bool is_valley = last < before && last <= here && last_freedom >= near_interpolation;
        if (is_valley && last < found.of_curve.value) found.of_curve = {at, std::min(at * ratio * ratio, u), last};
        before = last;
        last = here;
        last_freedom = freedom;
    }
    return found;
}

Integer minimise_criterion(SmoothingSpline& spline, SplineCriterion criterion, double u, double tol, Integer most_fits,
                           double& rho, Integer& fits)
{
    fits = 0;
    const auto value = [&](double at) {
        ++fits;
        return spline.criterion(criterion, at);
    };
    // tol is relative: where the distances between the x differ much, the best rho is far below 1.
    const auto minimise = [&](const Valley& valley) {
        return optim::minimise_on_interval(value, {valley.low, valley.high, tol, 0.001 * tol, most_fits - fits});
    };
    optim::IntervalMinimum found = minimise(find_valleys(spline, value, u, 1, most_fits).lowest);

    // Where next to nothing is left for the errors, the criterion falls by chance. That is believed only if it is much
    // lower than in the valley of the curve, which may be a shallow one that the first look has passed over.
    // Generalised cross-validation tells, since the other one depends too much on the ends, where a wave at few points
    // is lost.
    constexpr double much = 2.0;
    const auto generalised = [&](double at) {
        ++fits;
        return spline.criterion(SplineCriterion::generalised_cross_validation, at);
    };
    if (most_fits - fits >= 10) {
        const double near_data = generalised(found.x);
        if (spline.residual_freedom() < near_interpolation) {
            const Valley curve = find_valleys(spline, value, u, 3, most_fits - fits).of_curve;
            if (std::isfinite(curve.value) &&
                generalised(curve.low * std::sqrt(curve.high / curve.low)) <= much * near_data)
                found = minimise(curve);
        }
    }
    rho = found.x;
    if (u - rho <= 5.0 * tol * (1.0 + u)) return XE_G10AC_CG_RHO;
    return found.exhausted ? XE_G10AC_ACC : XE_NOERROR;
}

}  // namespace

Integer choose_smoothing(SmoothingSpline& spline, SplineCriterion criterion, const SmoothingSearch& search,
                         double& value, double& rho, Integer& fits)
{
    const auto& [u, tol] = search;
    const Integer most_fits = fits;
    if (criterion == SplineCriterion::degrees_of_freedom)
        return search_degrees_of_freedom(spline, value, u, tol, most_fits, rho);
    const Integer outcome = minimise_criterion(spline, criterion, u, tol, most_fits, rho, fits);
    value = spline.criterion(criterion, rho) * spline.unit() * spline.unit();
    return outcome;
}

}  // namespace xel::stats
