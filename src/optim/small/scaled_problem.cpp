#include "optim/small/scaled_problem.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/kernels/safe_arithmetic.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {
namespace {

// Whether these numbers differ no more than random ones do: that one of many is far below the others is chance then.
// Zeros don't count.
bool may_be_random(std::ptrdiff_t n, const double x[])
{
    constexpr double fewest = 10.0;  // of fewer numbers, chance and units look alike
    // The mean of sqrt|x_j| times that of 1/sqrt|x_j|. Random numbers come to 1.4, two of which one is 34 times the
    // other to 2. Ten coefficients and their small variance, which needs a size of its own, come to a bit more.
    constexpr double widest = 2.0;
    double roots = 0.0, inverse_roots = 0.0, count = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (x[j] == 0.0) continue;
        if (std::fabs(x[j]) > largest_ordinary) return false;
        const double root = std::sqrt(std::fabs(x[j]));
        roots += root;
        inverse_roots += 1.0 / root;
        ++count;
    }
    return count >= fewest && roots * inverse_roots <= widest * count * count;
}

}  // namespace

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
        std::copy_n(bounds_.lower, n, lower);
        std::copy_n(bounds_.upper, n, upper);
    } else complete_bounds(bounds_.kind, n, lower, upper);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        // Where there is none, it is as far away in any units.
        const bool is_fixed = lower[j] == upper[j];
        if (is_fixed || lower[j] != -no_bound) lower[j] = units_.own_bound(j, lower[j], largest_double);
        if (is_fixed || upper[j] != no_bound) upper[j] = units_.own_bound(j, upper[j], -largest_double);
    }
}

bool ScaledProblem::call(Integer flag, const double at[], double& there, double slopes[])
{
    if (flag == many_values) std::copy_n(units_.callers_step(slopes), n, slopes);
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

bool ScaledProblem::fit(bool has_values)
{
    if (keeps_units) return false;
    hand_back();
    double* const sizes = x;  // it is taken anew then
    // Conjugate gradients hardly learn sizes that differ, and begin better with equal ones.
    const double least_number = bounds_ ? next_to_zero : least_ordinary;
    const ToldSizes told = has_values ? sizes_told_by(n, *callers.f, callers.g, callers.x, least_number) : ToldSizes{};
    const bool are_random = told.zero == 0.0 && !is_reached && may_be_random(n, callers.x);
    constexpr Integer few = 20;
    double largest_effect = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double number = std::fabs(told.number(callers.x[j])), slope = has_values ? callers.g[j] : 0.0;
        sizes[j] = own_size(number, told.f, slope);
        // Small ones tell less than the function does: what bends may begin at noise far below what its numbers come
        // to.
        if (are_random && number > 0.0 && number < 1.0)
            sizes[j] = std::min(1.0, std::max(number, std::fabs(told.f / slope)));
        // All variables share in F, so that none has to move so far alone. But where there are few, conjugate gradients,
        // the only solver without bounds, need the ratios between them.
        if ((bounds_ || n > few) && number == 0.0 && sizes[j] > 1.0) sizes[j] = std::max(1.0, sizes[j] / n);
        if (is_reached && number > 0.0) sizes[j] = std::min(sizes[j], number);
        if (number == 0.0) sizes[j] = std::min(sizes[j], most_at_0_);
        largest_effect = std::max(largest_effect, std::fabs(slope) * sizes[j]);
    }
    bool changes = false;
    if (has_values) {
        const double unit = Units::of_size(unit_of_function(*callers.f, largest_effect));
        changes = std::exchange(units_.function, unit) != unit;
    }
    // Columns in mixed units may all begin at 0. That tells nothing of the numbers that aren't 0.
    const bool has_ordinary_numbers = units_.suit(callers.x), has_ordinary_sizes = bounds_ || units_.suit(sizes);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const bool counts_as_it_is = has_ordinary_numbers && (has_ordinary_sizes || callers.x[j] != 0.0);
        changes |= units_.choose(j, sizes[j], are_random || counts_as_it_is);
        if (sizes[j] < std::fabs(callers.x[j])) units_.count_from(j, callers.x[j], sizes[j]);
    }
    take();
    return changes;
}

void ScaledProblem::take_value(double value)
{
    const double callers_value = value * units_.function;
    if (std::fabs(callers_value) < zero_by_rounding)
        units_.function = Units::of_size(unit_of_function(callers_value, 0.0));
    f = callers_value / units_.function;
}

bool ScaledProblem::has_outgrown_units()
{
    constexpr int most_changes = 3;
    if (most_at_0_ > 1.0 && largest_size(n, x) == 0.0) {
        most_at_0_ = 1.0;  // slopes next to nothing have told sizes up to 1e10
        return !keeps_units;
    }
    const bool has_outgrown = !units_.suit(x) && !keeps_units && changes_++ < most_changes;
    is_reached |= has_outgrown;
    return has_outgrown;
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
