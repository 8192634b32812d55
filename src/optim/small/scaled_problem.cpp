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
    const bool are_given = bounds_.kind == Xel_Bounds || bounds_.kind == Xel_BoundsEqual;
    // Where there are none, they are as far away in any units.
    if (!are_given) complete_bounds(bounds_.kind, n, lower, upper);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (are_given) upper[j] = units_.own_bound(j, bounds_.upper[j], -largest_double);
        if (are_given || bounds_.kind == Xel_BoundsZero)
            lower[j] = units_.own_bound(j, are_given ? bounds_.lower[j] : 0.0, largest_double);
    }
}

bool ScaledProblem::call(Integer flag, const double at[], double& there, double slopes[])
{
    if (flag == many_values) std::copy_n(units_.callers_step(slopes), n, slopes);
    if (flag == 2 || !has_slopes_) has_slopes_ = flag == 2;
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

bool ScaledProblem::fit(bool has_values)
{
    if (keeps_units) return false;
    hand_back();
    double *const sizes = x, *const sorted = g;  // these are taken anew then
    const auto slope = [&](std::ptrdiff_t j) { return has_values ? callers.g[j] : 0.0; };
    const double around = has_values ? size_of_function(n, *callers.f, callers.g, callers.x) : 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double x_j = callers.x[j];
        const bool is_zero = x_j == 0.0 || (has_values && is_small_by_chance(x_j, around, slope(j)));
        sizes[j] = is_zero ? 0.0 : own_size(x_j, around, slope(j));
    }
    double terms = largest_double, function = units_.function;
    if (has_values) {
        terms = sum_of_terms(n, callers.g, sizes);
        function = Units::of_size(unit_of_function(*callers.f, terms));
        terms += std::fabs(*callers.f);
    }
    bool changes = function != units_.function;
    units_.function = function;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (least_sizes != nullptr) sizes[j] = std::max(sizes[j], least_sizes[j]);
        // A variable at zero has the size over which F would change by as much as its terms are: by its slope, if that is
        // more than their rounding errors, else by the curvature.
        const bool has_slope = std::fabs(slope(j)) > slope_errors * terms;
        const double by_curvature = has_values && curvatures != nullptr ? std::sqrt(terms / curvatures[j]) : 1.0;
        if (sizes[j] == 0.0) sizes[j] = has_slope ? own_size(0.0, terms, slope(j)) : by_curvature;
    }
    // Units of their own would spoil what the caller has scaled well.
    if (are_alike(n, sizes, sorted)) std::fill_n(sizes, n, sorted[n - 1]);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        changes |= units_.choose(j, sizes[j]);
        const double x_j = callers.x[j];
        if (has_slopes_.value_or(true) && sizes[j] < std::fabs(x_j)) units_.count_from(j, x_j, sizes[j]);
    }
    take();
    return changes;
}

bool ScaledProblem::has_outgrown_units(After search)
{
    constexpr int most_changes = 3;
    bool has_left_zero = false;
    for (std::ptrdiff_t j = 0; j < n; ++j)
        has_left_zero = has_left_zero || (units_[j] < 1.0 && std::fabs(x[j]) > largest_ordinary);
    const bool has_outgrown = search == After::failure ? !units_.suit(x) : has_left_zero;
    return has_outgrown && !keeps_units && changes_++ < most_changes;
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
    std::copy_n(units_.callers_step(intervals), n, intervals);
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

double ScaledProblem::callers_length(const double p[]) const { return length(n, units_.callers_step(p)); }

}  // namespace xel::optim
