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

// Where to look for the least value. The parameter matters by its order of magnitude, and there may be a valley for the
// curve and another one for the straight line: so a first look goes over all orders, with up to half of the fits.
struct Valley {
    double low, high;
    Integer fits;
};
template <class Function>
Valley find_valley(Function&& value, double u, Integer most_fits)
{
    constexpr double least = 0.01;  // all but interpolation
    const double orders = std::ceil(std::log10(u / least));
    const auto steps = static_cast<Integer>(std::min(orders, (most_fits - 4) / 2.0));
    if (steps < 2) return {0.0, u, 0};
    const double ratio = std::pow(u / least, 1.0 / steps);
    double best = u, best_value = value(u);
    for (Integer k = 1; k <= steps; ++k) {
        const double at = u * std::pow(ratio, -k), here = value(at);
        if (here >= best_value) continue;
        best = at;
        best_value = here;
    }
    return {best < least * std::sqrt(ratio) ? 0.0 : best / ratio, std::min(best * ratio, u), steps + 1};
}

Integer minimise_criterion(SmoothingSpline& spline, SplineCriterion criterion, double u, double tol, Integer most_fits,
                           double& rho)
{
    const auto value = [&](double at) { return spline.criterion(criterion, at); };
    const auto [low, high, fits] = find_valley(value, u, most_fits);
    const optim::IntervalMinimum found = optim::minimise_on_interval(value, {low, high, tol, tol, most_fits - fits});
    rho = found.x;
    if (u - rho <= 5.0 * tol * (1.0 + u)) return XE_G10AC_CG_RHO;
    return found.exhausted ? XE_G10AC_ACC : XE_NOERROR;
}

}  // namespace

Integer choose_smoothing(SmoothingSpline& spline, SplineCriterion criterion, const SmoothingSearch& search,
                         double& value, double& rho)
{
    const auto& [u, tol, most_fits] = search;
    if (criterion == SplineCriterion::degrees_of_freedom)
        return search_degrees_of_freedom(spline, value, u, tol, most_fits, rho);
    const Integer outcome = minimise_criterion(spline, criterion, u, tol, most_fits, rho);
    value = spline.criterion(criterion, rho);
    return outcome;
}

}  // namespace xel::stats
