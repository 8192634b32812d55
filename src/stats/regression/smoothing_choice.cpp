#include "stats/regression/smoothing_choice.hpp"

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

Integer minimise_criterion(SmoothingSpline& spline, SplineCriterion criterion, double u, double tol, Integer most_fits,
                           double& rho)
{
    const optim::IntervalMinimum found = optim::minimise_on_interval(
        [&](double at) { return spline.criterion(criterion, at); }, {0.0, u, tol, tol, most_fits});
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
