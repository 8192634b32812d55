#include "optim/small/scaled_problem.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

ScaledProblem::ScaledProblem(const CallersObjective& objective, const CallersPoint& callers,
                             const CallersBounds& bounds)
    : n(objective.n),
      comm(objective.comm),
      callers(callers),
      objective_(objective.function),
      bounds_(bounds),
      units_(n),
      memory_(array(x, n), array(g, n), array(lower, bounds ? n : 0), array(upper, bounds ? n : 0))
{
    if (*this) take();
}

void ScaledProblem::take()
{
    units_.take_variables(callers.x, x);
    units_.take_slopes(callers.g, g);
    units_.take_values(1, callers.f, &f);
    if (!bounds_) return;
    if (bounds_.kind == Xel_Bounds || bounds_.kind == Xel_BoundsEqual) {
        units_.take_variables(bounds_.lower, lower);
        units_.take_variables(bounds_.upper, upper);
    } else complete_bounds(bounds_.kind, n, lower, upper);  // where there are none, they are as far away in any units
}

bool ScaledProblem::call(Integer flag, const double at[], double& there, double slopes[])
{
    if (flag == many_values) units_.return_variables(slopes, slopes);
    comm->flag = flag;
    ++comm->nfun;
    objective_(n, units_.callers(at), &there, slopes, comm);
    comm->first = FALSE;
    const bool go_on = comm->flag >= 0;
    units_.take_values(1, &there, &there);
    if (flag == 2) units_.take_slopes(slopes, slopes);
    if (flag == many_values) units_.take_values(n, slopes, slopes);
    return go_on;
}

bool ScaledProblem::second_derivatives(Xel_SecondDerivatives hessian, const double at[], const double slopes[],
                                       double beneath[], double diagonal[])
{
    units_.return_slopes(slopes, diagonal);
    comm->flag = 1;
    hessian(n, units_.callers(at), beneath, diagonal, comm);
    if (comm->flag < 0) return false;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double by_i = units_[i] / units_.function;
        diagonal[i] *= by_i * units_[i];
        for (std::ptrdiff_t j = 0; j < i; ++j) *beneath++ *= by_i * units_[j];
    }
    return true;
}

// ---- Units ----

// Whether the sizes follow on each other without a gap. Then the variables are of one kind, such as the points of a chain,
// though some start next to zero.
static bool are_alike(std::ptrdiff_t n, const double sizes[], double sorted[])
{
    constexpr double widest = 8.0;
    constexpr std::ptrdiff_t many = 10;  // a few are near to each other by chance
    if (n < many || !all_finite(n, sizes)) return false;
    std::copy_n(sizes, n, sorted);
    std::sort(sorted, sorted + n);
    return std::adjacent_find(sorted, sorted + n, [](double a, double b) { return b > widest * a; }) == sorted + n;
}

// The size that variable j has for the caller. One at zero has that over which F would change by as much as its terms
// are, if the slope is more than their rounding errors.
double ScaledProblem::size_of(std::ptrdiff_t j, double terms) const
{
    const double known = std::max(std::fabs(callers.x[j]), least_sizes != nullptr ? least_sizes[j] : 0.0);
    if (known != 0.0) return known;
    const bool has_slope = std::fabs(callers.g[j]) > slope_errors * terms;
    return has_slope ? own_size(0.0, terms, callers.g[j]) : 1.0;
}

bool ScaledProblem::fit(bool has_values)
{
    if (keeps_units) return false;
    hand_back();
    double terms = largest_double, function = units_.function;
    if (has_values) {
        terms = sum_of_terms(n, callers.g, callers.x);
        function = Units::of_size(unit_of_function(*callers.f, terms));
        terms += std::fabs(*callers.f);
    }
    bool changes = function != units_.function;
    units_.function = function;
    double *const sizes = x, *const sorted = g;  // these are taken anew then
    for (std::ptrdiff_t j = 0; j < n; ++j) sizes[j] = size_of(j, terms);
    // Units of their own would spoil what the caller has scaled well.
    if (are_alike(n, sizes, sorted)) std::fill_n(sizes, n, sorted[n - 1]);
    for (std::ptrdiff_t j = 0; j < n; ++j) changes |= units_.choose(j, sizes[j]);
    take();
    return changes;
}

bool ScaledProblem::has_outgrown_units()
{
    constexpr int most_changes = 3;
    return !keeps_units && !units_.suit(x) && changes_++ < most_changes;
}

// ---- From the caller's units and back ----

void ScaledProblem::hand_back()
{
    units_.return_variables(x, callers.x);
    units_.return_slopes(g, callers.g);
    units_.return_values(1, &f, callers.f);
}

void ScaledProblem::return_estimates(double intervals[], double curvatures[]) const
{
    units_.return_variables(intervals, intervals);
    for (std::ptrdiff_t j = 0; j < n; ++j) curvatures[j] *= units_.function / units_[j] / units_[j];
}

void ScaledProblem::convert(FreeHessian& hessian, const FreeSet& set, Way way, double work[]) const
{
    const auto factor = [&](double unit) { return way == Way::to_caller ? 1.0 / unit : unit; };
    for (std::ptrdiff_t j = 0; j < n; ++j)
        if (set.is_free(j)) work[set.state[j] - 1] = factor(units_[j]);
    hessian.change_units(work, 1.0 / factor(units_.function));
}

// ---- Steps ----

double ScaledProblem::most_steps(const double p[], double length) const
{
    return bounded_quotient(longest_step, longest_is_callers ? callers_length(p) : length);
}

double ScaledProblem::callers_length(const double p[]) const { return length(n, units_.callers(p)); }

}  // namespace xel::optim
