#include "optim/small/scaled_problem.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

ScaledProblem::ScaledProblem(const CallersObjective& objective, const CallersPoint& callers,
                             const CallersBounds& bounds)
    : n(objective.n),
      comm(objective.comm),
      callers(callers),
      objective_(objective),
      bounds_(bounds),
      units_(n),
      memory_(array(x, n), array(g, n), array(lower, bounds ? n : 0), array(upper, bounds ? n : 0), array(at_, n))
{
    if (!units_ || !memory_) return;
    std::copy_n(callers.x, n, x);
    std::copy_n(callers.g, n, g);
    f = *callers.f;
    take_bounds();
}

// Where there are none, these are as far away in any units.
void ScaledProblem::take_bounds()
{
    if (!bounds_) return;
    const bool are_given = bounds_.kind == Xel_Bounds || bounds_.kind == Xel_BoundsEqual;
    if (are_given) {
        units_.take_variables(bounds_.lower, lower);
        units_.take_variables(bounds_.upper, upper);
    } else complete_bounds(bounds_.kind, n, lower, upper);
}

bool ScaledProblem::call(Integer flag, const double at[], double& there, double slopes[])
{
    if (are_callers_) return objective_.call(flag, at, there, slopes);
    units_.return_variables(at, at_);
    if (flag == many_values) units_.return_variables(slopes, slopes);
    const bool go_on = objective_.call(flag, at_, there, slopes);
    there /= units_.function;
    if (flag == 2) units_.take_slopes(slopes, slopes);
    if (flag == many_values)
        for (std::ptrdiff_t j = 0; j < n; ++j) slopes[j] /= units_.function;
    return go_on;
}

bool ScaledProblem::second_derivatives(Xel_SecondDerivatives hessian, const double at[], const double slopes[],
                                       double beneath[], double diagonal[])
{
    units_.return_variables(at, at_);
    units_.return_slopes(slopes, diagonal);
    comm->flag = 1;
    hessian(n, at_, beneath, diagonal, comm);
    if (comm->flag < 0) return false;
    if (are_callers_) return true;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double by_i = units_[i] / units_.function;
        diagonal[i] *= by_i * units_[i];
        for (std::ptrdiff_t j = 0; j < i; ++j) *beneath++ *= by_i * units_[j];
    }
    return true;
}

// ---- Units ----

// The size that variable j has for the caller. One at zero has that over which F would change by as much as its terms
// are, if the slope is more than their rounding errors, and if there is so much room.
double ScaledProblem::size_of(std::ptrdiff_t j, double terms) const
{
    const double known =
        std::max(std::fabs(x[j] * units_[j]), earlier.variables != nullptr ? earlier.variables[j] : 0.0);
    if (known != 0.0) return known;
    const bool has_slope = std::fabs(g[j] / units_[j]) > slope_errors * terms;
    double size = has_slope ? own_size(0.0, terms, g[j]) * units_[j] : 1.0;
    if (bounds_ && upper[j] > lower[j]) size = std::min(size, (upper[j] - lower[j]) * units_[j]);
    return size;
}

bool ScaledProblem::fit(bool has_values)
{
    if (keeps_units) return false;
    double terms = largest_double, function = units_.function;
    if (has_values) {
        terms = sum_of_terms(n, g, x);
        const double size = earlier.function > 0.0 ? std::min(1.0, earlier.function)
                                                   : unit_of_function(f * units_.function, terms * units_.function);
        function = Units::of_size(size);
        terms += std::fabs(f);
    }
    const double of_f = units_.function / function;
    bool changes = of_f != 1.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double unit = Units::of_size(size_of(j, terms)), of_x = units_[j] / unit;
        changes |= of_x != 1.0;
        x[j] *= of_x;
        g[j] *= of_f / of_x;
        units_[j] = unit;
    }
    f *= of_f;
    units_.function = function;
    if (changes) take_bounds();
    are_callers_ = units_.are_callers();
    return changes;
}

bool ScaledProblem::has_outgrown_units()
{
    constexpr int most_changes = 3;
    const auto fits = [](double own) { return std::fabs(own) < 1.0 || Units::is_ordinary(std::fabs(own)); };
    return !keeps_units && !std::all_of(x, x + n, fits) && changes_++ < most_changes;
}

// ---- From the caller's units and back ----

void ScaledProblem::hand_back()
{
    units_.return_variables(x, callers.x);
    units_.return_slopes(g, callers.g);
    *callers.f = f * units_.function;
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
    return bounded_quotient(longest_step, longest_is_callers ? callers_length(p, length) : length);
}

double ScaledProblem::callers_length(const double p[], double length) const
{
    if (are_callers_) return length;
    ScaledSum sum;
    for (std::ptrdiff_t j = 0; j < n; ++j) sum.add(p[j] * units_[j]);
    return sum.norm();
}

}  // namespace xel::optim
