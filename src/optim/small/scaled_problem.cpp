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

// Slopes tell sizes up to these only: beyond them they are next to nothing by chance.
static constexpr double surely_told = 1e10, most_told = 1e14;

// 0 for zeros, which tell nothing. Other numbers may be large only because they lie far from the origin. In odd units one is
// next to zero if F hardly changes over it, beside others: near a minimum it does so over none.
void ScaledProblem::measure_by_function(double sizes[]) const
{
    const double around = size_of_function(n, *callers.f, callers.g, callers.x);
    const double hardly_any = 1e-3 * sum_of_terms(n, callers.g, callers.x);
    const bool are_odd = !units_.suit(callers.x) && least_sizes == nullptr;  // and no earlier run tells
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double x_j = callers.x[j], slope = std::fabs(callers.g[j]);
        const bool is_near_zero = are_odd && slope * surely_told > around && std::fabs(x_j) * slope < hardly_any;
        sizes[j] = x_j == 0.0 ? 0.0 : own_size(is_near_zero ? 0.0 : x_j, around, slope);
    }
}

void ScaledProblem::measure_by_numbers(double sizes[]) const
{
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double least = least_size(j), size = own_size(callers.x[j], 0.0, 0.0);  // 1 for a zero
        sizes[j] = callers.x[j] == 0.0 && least > 0.0 ? least : std::max(size, least);
    }
}

// A zero has the size over which F would change by as much as its terms are: by the slope, if that tells, or the curvature.
void ScaledProblem::measure_zeros(double terms, double sizes[]) const
{
    const bool are_ordinary = units_.suit(callers.x) && Units::is_ordinary(std::fabs(*callers.f));
    const double most = are_ordinary ? surely_told : most_told;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        sizes[j] = std::max(sizes[j], least_size(j));
        if (sizes[j] != 0.0) continue;
        const double slope = std::fabs(callers.g[j]), by_slope = terms / slope;
        constexpr double next_to_nothing = 1e-8;  // beside the slope: F is so by chance
        const bool has_value = std::max(by_slope, terms) > next_to_nothing * std::min(1.0, slope);
        if (has_value && by_slope < most) sizes[j] = by_slope;
        else sizes[j] = curvatures != nullptr ? std::sqrt(terms / curvatures[j]) : 1.0;
    }
}

// Where the sizes follow on each other without a gap, the variables are of one kind, such as the points of a chain, though
// some start next to zero. Units of their own would spoil what the caller has scaled well.
static void share_size_if_alike(std::ptrdiff_t n, double sizes[], double sorted[])
{
    constexpr double widest = 8.0;
    constexpr std::ptrdiff_t many = 10;  // a few are near to each other by chance
    if (n < many || !all_finite(n, sizes)) return;
    std::copy_n(sizes, n, sorted);
    std::sort(sorted, sorted + n);
    const auto is_gap = [](double a, double b) { return b > widest * a; };
    if (std::adjacent_find(sorted, sorted + n, is_gap) == sorted + n) std::fill_n(sizes, n, sorted[n - 1]);
}

bool ScaledProblem::choose_units(const double sizes[])
{
    bool changes = false;
    const bool are_ordinary = units_.suit(callers.x);
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        changes |= units_.choose(j, sizes[j], are_ordinary);
        const bool is_far = sizes[j] < std::fabs(callers.x[j]);
        if (is_far && has_slopes_.value_or(true)) units_.count_from(j, callers.x[j], sizes[j]);
    }
    return changes;
}

bool ScaledProblem::fit(bool has_values)
{
    if (keeps_units) return false;
    hand_back();
    double *const sizes = x, *const scratch = g;  // these are taken anew then
    const double unit_before = units_.function;
    if (has_values) {
        measure_by_function(sizes);
        const double effect = sum_of_terms(n, callers.g, sizes);
        units_.function = Units::of_size(unit_of_function(*callers.f, effect));
        measure_zeros(effect + std::fabs(*callers.f), sizes);
    } else measure_by_numbers(sizes);
    share_size_if_alike(n, sizes, scratch);
    const bool changes = choose_units(sizes);
    take();
    return changes || units_.function != unit_before;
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
