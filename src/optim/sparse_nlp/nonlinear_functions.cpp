#include "optim/sparse_nlp/nonlinear_functions.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {

Integer GivenNonlinearProgram::jacobian_elements() const
{
    Integer count = 0;
    for (Integer k = 0; ncnln > 0 && k < ka[njnln]; ++k) count += ha[k] <= ncnln;
    return count;
}

double GivenNonlinearProgram::beyond(std::ptrdiff_t j, double value) const
{
    return larger(0.0, larger(has_lower(j) ? bl[j] - value : 0.0, has_upper(j) ? value - bu[j] : 0.0));
}

void GivenNonlinearProgram::keep_within_bounds(double x[], Integer variables) const
{
    for (Integer j = 0; j < variables; ++j) {
        if (has_lower(j)) x[j] = std::max(x[j], bl[j]);
        if (has_upper(j)) x[j] = std::min(x[j], bu[j]);
    }
}

RowViolations GivenNonlinearProgram::violations(const double x[], double tolerance) const
{
    RowViolations found;
    for (std::ptrdiff_t j = n; j < std::ptrdiff_t{n} + ncnln; ++j) {
        const double distance = beyond(j, x[j]);
        if (!(distance > tolerance)) continue;
        ++found.count;
        found.sum += distance;
    }
    return found;
}

void GivenNonlinearProgram::find_linear_part(const double x[], double row[]) const
{
    std::fill_n(row, m, 0.0);
    each_coefficient([&](Integer i, Integer j, double factor) { row[i] += factor * x[j]; });
}

GivenNonlinearProgram GivenNonlinearProgram::without_objective() const
{
    GivenNonlinearProgram other = *this;
    other.nonln = njnln;
    other.iobj = 0;
    return other;
}

NonlinearFunctions::NonlinearFunctions(const GivenNonlinearProgram& program, Xel_Objective objfun,
                                       Xel_SparseConstraints confun, const DifferenceRules& rules, Xel_Comm* comm)
    : p_(program),
      objfun_(objfun),
      confun_(confun),
      rules_(rules),
      comm_(comm),
      memory_(array(constant_, program.jacobian_elements()), array(x_, program.nonlinear_variables()),
              array(unit_, program.nonlinear_variables()), array(spare_g_, program.nonln),
              array(spare_j_, program.jacobian_elements()), array(c_first_, program.ncnln),
              array(c_second_, program.ncnln), array(start_, std::ptrdiff_t{program.njnln} + 1),
              array(group_, program.njnln), array(mark_, program.ncnln), array(lacks_g_, program.nonln),
              array(lacks_jacobian_, program.jacobian_elements()), array(is_flat_, program.nonln),
              array(follows_x_, program.nonlinear_variables()))
{
    if (!memory_) return;
    Integer count = 0;
    start_[0] = 0;
    for (Integer j = 0; j < p_.njnln; ++j) {
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k)
            if (p_.ha[k] <= p_.ncnln) constant_[count++] = p_.a[k];
        start_[j + 1] = count;
    }
    std::fill_n(group_, p_.njnln, -1);
    std::fill_n(unit_, p_.nonlinear_variables(), 1.0);
    std::fill_n(is_flat_, p_.nonln, false);
    std::fill_n(follows_x_, p_.nonlinear_variables(), p_.ncnln == 0);
}

// ---- Calls ----

// Takes what the caller answered through the record. That the functions have no value doesn't matter any more in the
// last call, when the solution is known.
Evaluation NonlinearFunctions::callers_answer()
{
    if (comm_->flag >= 0 || (comm_->flag == -1 && last_)) return Evaluation::done;
    if (comm_->flag == -1) return Evaluation::undefined;
    stop_flag = comm_->flag;
    return Evaluation::stopped;
}

Evaluation NonlinearFunctions::constraints(const double x[], double c[], double jacobian[], Integer mode)
{
    comm_->flag = mode;
    comm_->last = last_;
    ++constraint_calls.all;
    constraint_calls.with_derivatives += mode > 0;
    confun_(p_.ncnln, p_.njnln, start_[p_.njnln], x, c, jacobian, comm_);
    if (mode > 0)
        p_.each_derivative([&](Integer, Integer j, Integer element) {
            if (p_.is_fixed(j) && !is_finite(jacobian[element])) jacobian[element] = 0.0;
        });
    const Evaluation answer = callers_answer();
    return answer == Evaluation::done && !all_finite(p_.ncnln, c) ? Evaluation::undefined : answer;
}

Evaluation NonlinearFunctions::objective(const double x[], double& f, double g[], Integer mode)
{
    if (objfun_ == nullptr) {
        f = 0.5 * dot(p_.nonln, x, x);
        std::copy_n(x, p_.nonln, g);
        return is_finite(f) ? Evaluation::done : Evaluation::undefined;
    }
    comm_->flag = mode;
    comm_->last = last_;
    ++comm_->nfun;
    ++objective_calls.all;
    objective_calls.with_derivatives += mode > 0;
    objfun_(p_.nonln, x, &f, g, comm_);
    for (Integer j = 0; mode > 0 && j < p_.nonln; ++j)
        if (p_.is_fixed(j) && !is_finite(g[j])) g[j] = 0.0;
    const Evaluation answer = callers_answer();
    return answer == Evaluation::done && !is_finite(f) ? Evaluation::undefined : answer;
}

Evaluation NonlinearFunctions::call(const double x[], FunctionValues& at, Integer mode)
{
    Evaluation answer = Evaluation::done;
    if (p_.ncnln > 0) answer = constraints(x, at.c, mode > 0 ? at.jacobian : spare_j_, mode);
    if (p_.nonln > 0 && answer == Evaluation::done) answer = objective(x, at.f, mode > 0 ? at.g : spare_g_, mode);
    comm_->first = FALSE;
    return answer;
}

Evaluation NonlinearFunctions::begin(const double x[], FunctionValues& at)
{
    std::fill_n(at.g, p_.nonln, unset);
    std::fill_n(at.jacobian, start_[p_.njnln], unset);
    return call(x, at, 2);
}

Evaluation NonlinearFunctions::evaluate_all(const double x[], FunctionValues& at)
{
    const Evaluation answer = begin(x, at);
    if (answer != Evaluation::done) return answer;
    if (avoidable_points_ == 0 || all_finite(p_.nonln, at.g)) return complete(x, at);
    --avoidable_points_;
    return Evaluation::undefined;
}

Evaluation NonlinearFunctions::finish(const double x[], FunctionValues& at)
{
    last_ = true;
    const Evaluation answer = call(x, at, 0);
    last_ = false;
    return answer;
}

// ---- Missing derivatives ----

void NonlinearFunctions::take_constants(FunctionValues& at) const
{
    for (Integer k = 0; rules_.jacobian && k < start_[p_.njnln]; ++k)
        if (at.jacobian[k] == unset) at.jacobian[k] = constant_[k];
}

Evaluation NonlinearFunctions::complete(const double x[], FunctionValues& at)
{
    const Integer elements = start_[p_.njnln];
    take_constants(at);
    if (!all_finite(p_.nonln, at.g)) {
        const Evaluation answer = look_beside_bounds(x, at);
        if (answer != Evaluation::done) return answer;
    }
    std::transform(at.jacobian, at.jacobian + elements, lacks_jacobian_, [](double d) { return d == unset; });
    std::transform(at.g, at.g + p_.nonln, lacks_g_, [](double d) { return d == unset; });
    const bool lacks_jacobian =
        std::find(lacks_jacobian_, lacks_jacobian_ + elements, true) != lacks_jacobian_ + elements;
    const bool lacks_gradient = std::find(lacks_g_, lacks_g_ + p_.nonln, true) != lacks_g_ + p_.nonln;
    if (lacks_jacobian || lacks_gradient) {
        uses_differences_ = true;
        std::copy_n(x, p_.nonlinear_variables(), x_);
    }
    Evaluation answer = lacks_jacobian ? estimate_jacobian(x, at) : Evaluation::done;
    if (answer == Evaluation::done && lacks_gradient) answer = estimate_gradient(x, at);
    if (answer != Evaluation::done) return answer;
    return all_finite(p_.nonln, at.g) && all_finite(elements, at.jacobian) ? Evaluation::done : Evaluation::undefined;
}

// x_ := x, but beside the bounds of variables with slopes above this limit, by this part of their size. Returns whether
// there are any.
bool NonlinearFunctions::leave_bounds(const double x[], const double g[], double part, double limit)
{
    constexpr double shortest_way = 1e-10;  // however small the unit: nearer to the bound a root hides all else
    const double farthest = largest_size(p_.nonln, x);
    for (Integer j = 0; j < p_.nonln; ++j) {
        const bool leaves = g[j] != unset && std::fabs(g[j]) > limit;
        const double way = std::max(part * (unit_[j] + std::fabs(x[j])), std::min(shortest_way, part * farthest));
        x_[j] = x[j] + (!leaves ? 0.0 : x[j] == p_.bl[j] ? way : -way);
    }
    return !std::equal(x, x + p_.nonln, x_);
}

// The slopes at x_ for those at x, where these differ. One that has been found nearer to the bound stays if F turns on
// the way: the minimum lies between.
Evaluation NonlinearFunctions::take_slopes_beside(const double x[], FunctionValues& at)
{
    uses_differences_ = has_steep_slopes_ = true;  // these slopes are as inexact
    std::fill_n(spare_g_, p_.nonln, unset);
    double f = 0.0;
    const Evaluation answer = objective(x_, f, spare_g_, 2);
    if (answer != Evaluation::done || f == at.f) return answer;  // in float, x_ may still be on the bound
    for (Integer j = 0; j < p_.nonln; ++j) {
        const bool turns = is_finite(at.g[j]) && at.g[j] * spare_g_[j] < 0.0;
        if (x_[j] != x[j] && is_finite(spare_g_[j]) && !turns) at.g[j] = spare_g_[j];
    }
    return answer;
}

// The slopes of F that aren't finite at x. An infinite one, as that of x log x at 0, is taken so near to the bound that
// a trace shows: all of them in one call. There the slope of a root would hide all others, so that what is far steeper
// than the finite ones is taken once more, further away, unless the minimum lies between. A NaN, as at the corner where
// a distance is 0, is left to a difference, since F may rise more along each variable than between them.
Evaluation NonlinearFunctions::look_beside_bounds(const double x[], FunctionValues& at)
{
    constexpr double far_steeper = 100.0;
    double steepest = 1.0;  // of the finite ones
    for (Integer j = 0; j < p_.nonln; ++j) {
        double& g = at.g[j];
        if (is_finite(g)) {
            if (g != unset) steepest = std::max(steepest, std::fabs(g));
            continue;
        }
        // Off the bounds some callers say by this that x is impossible.
        if (x[j] != p_.bl[j] && x[j] != p_.bu[j]) return Evaluation::undefined;
        if (doubts_steep_slopes_ || std::isnan(g)) g = unset;
    }
    for (const double part : {1e-8, 1e-5}) {
        if (!leave_bounds(x, at.g, part, far_steeper * steepest)) break;
        const Evaluation answer = take_slopes_beside(x, at);
        if (answer != Evaluation::done) return answer;
    }
    for (Integer j = 0; j < p_.nonln; ++j)
        if (!is_finite(at.g[j])) at.g[j] = unset;
    avoidable_points_ = 0;
    return Evaluation::done;
}

Evaluation NonlinearFunctions::estimate_again(const double x[], FunctionValues& at)
{
    if (doubts_steep_slopes_) {  // only the caller can tell which ones are infinite at x
        const Evaluation answer = begin(x, at);
        return answer == Evaluation::done ? complete(x, at) : answer;
    }
    for (Integer k = 0; k < start_[p_.njnln]; ++k)
        if (lacks_jacobian_[k]) at.jacobian[k] = unset;
    for (Integer j = 0; j < p_.nonln; ++j)
        if (lacks_g_[j]) at.g[j] = unset;
    return complete(x, at);
}

bool NonlinearFunctions::follow_sizes(const double x[], const double unit[])
{
    constexpr double least = 1e-7;  // what is smaller tells no size
    const auto is_far = [](double ratio) { return ratio > large_size || ratio < small_size; };
    const Integer n = p_.nonlinear_variables();
    const bool is_ordinary = std::none_of(unit, unit + n, is_far);
    const bool shows_slope = std::find(is_flat_, is_flat_ + p_.nonln, false) != is_flat_ + p_.nonln;
    const bool are_below_1 = std::all_of(x, x + p_.nonln, [](double x_j) { return std::fabs(x_j) < 1.0; });
    const double largest = !shows_slope && are_below_1 ? small_size : INFINITY;
    bool are_others = false;
    for (Integer j = 0; j < n; ++j) {
        const double size = std::fabs(x[j]);
        double now = is_ordinary ? 1.0 : unit[j];
        if (follows_x_[j] && least < size && size < largest) now = std::min(now, size);
        are_others = is_far(now / std::exchange(unit_[j], now)) || are_others;
    }
    return uses_differences_ && are_others;
}

bool NonlinearFunctions::doubt_sizes()
{
    bool doubts = false;
    for (Integer j = 0; j < p_.nonln; ++j) {
        if (!follows_x_[j] || !is_flat_[j] || unit_[j] >= 1.0) continue;
        follows_x_[j] = false;
        unit_[j] = 0.0;  // far from any other, so that estimates are renewed
        doubts = true;
    }
    return doubts;
}

bool NonlinearFunctions::has_found_slope() const
{
    for (Integer j = 0; j < p_.nonln; ++j)
        if (!follows_x_[j] && !is_flat_[j]) return true;
    return false;
}

// Within the bounds, beyond which the functions may not be defined, or up where there is no room: roots begin at 0.
NonlinearFunctions::Offsets NonlinearFunctions::offsets(double x, Integer j) const
{
    const double wanted = (central ? rules_.central : rules_.forward) * (unit_[j] + std::fabs(x));
    const double h = (x + wanted) - x, above = p_.bu[j] - x, below = x - p_.bl[j];
    if (!central) return {above >= h || below < h ? h : -h, 0.0};
    if (above < h && below >= 2.0 * h) return {-h, -2.0 * h};
    if (below < h) return {h, 2.0 * h};
    return {h, -h};
}

namespace {

// The derivative of the parabola, or line, through the values at 0 and the offsets.
double slope_at_0(double f0, double f1, double f2, double first, double second)
{
    if (second == 0.0) return (f1 - f0) / first;
    return ((f1 - f0) * (second / first) - (f2 - f0) * (first / second)) / (second - first);
}

}  // namespace

// Columns without a row in common can be displaced together.
void NonlinearFunctions::group_columns(const double jacobian[])
{
    constexpr Integer open = -2;
    bool renews = false;
    for (Integer j = 0; j < p_.njnln; ++j)
        if (group_[j] < 0 &&
            std::find(jacobian + start_[j], jacobian + start_[j + 1], unset) != jacobian + start_[j + 1])
            renews = true, group_[j] = open;
    if (!renews) return;
    Integer left = 0;
    for (Integer j = 0; j < p_.njnln; ++j)
        if (group_[j] != -1) group_[j] = open, ++left;
    for (groups_ = 0; left > 0; ++groups_) {
        std::fill_n(mark_, p_.ncnln, 0);
        for (Integer j = 0; j < p_.njnln; ++j) {
            if (group_[j] != open) continue;
            const Integer *const rows = p_.ha + p_.ka[j], *const end = rows + (start_[j + 1] - start_[j]);
            if (std::any_of(rows, end, [&](Integer row) { return mark_[row - 1] != 0; })) continue;
            std::for_each(rows, end, [&](Integer row) { mark_[row - 1] = 1; });
            group_[j] = groups_;
            --left;
        }
    }
}

// The constraints at x_; where they have no value there, with fixed variables back at x.
Evaluation NonlinearFunctions::constraints_beside(const double x[], double c[])
{
    const Evaluation answer = constraints(x_, c, spare_j_, 0);
    if (answer != Evaluation::undefined) return answer;
    bool returns = false;
    for (Integer j = 0; j < p_.njnln; ++j) {
        if (!p_.is_fixed(j) || x_[j] == x[j]) continue;
        x_[j] = x[j];
        returns = true;
    }
    return returns ? constraints(x_, c, spare_j_, 0) : answer;
}

Evaluation NonlinearFunctions::estimate_jacobian(const double x[], FunctionValues& at)
{
    group_columns(at.jacobian);
    for (Integer group = 0; group < groups_; ++group) {
        const auto displace = [&](double Offsets::*by) {
            for (Integer j = 0; j < p_.njnln; ++j)
                if (group_[j] == group) x_[j] = x[j] + (by != nullptr ? offsets(x[j], j).*by : 0.0);
        };
        displace(&Offsets::first);
        Evaluation answer = constraints_beside(x, c_first_);
        if (central && answer == Evaluation::done) {
            displace(&Offsets::second);
            answer = constraints_beside(x, c_second_);
        }
        displace(nullptr);
        (central ? constraint_calls.central : constraint_calls.forward) += central ? 2 : 1;
        if (answer != Evaluation::done) return answer;
        for (Integer j = 0; j < p_.njnln; ++j) {
            if (group_[j] != group) continue;
            const auto [first, second] = offsets(x[j], j);
            for (Integer k = p_.ka[j], e = start_[j]; e < start_[j + 1]; ++k, ++e) {
                const Integer i = p_.ha[k] - 1;
                if (at.jacobian[e] == unset)
                    at.jacobian[e] = slope_at_0(at.c[i], c_first_[i], central ? c_second_[i] : 0.0, first, second);
            }
        }
    }
    return Evaluation::done;
}

Evaluation NonlinearFunctions::estimate_gradient(const double x[], FunctionValues& at)
{
    for (Integer j = 0; j < p_.nonln; ++j) {
        if (at.g[j] != unset) continue;
        const auto [first, second] = offsets(x[j], j);
        double f1 = 0.0, f2 = 0.0;
        x_[j] = x[j] + first;
        Evaluation answer = objective(x_, f1, spare_g_, 0);
        if (central && answer == Evaluation::done) {
            x_[j] = x[j] + second;
            answer = objective(x_, f2, spare_g_, 0);
        }
        x_[j] = x[j];
        (central ? objective_calls.central : objective_calls.forward) += central ? 2 : 1;
        if (answer == Evaluation::undefined && p_.is_fixed(j)) f1 = f2 = at.f;
        else if (answer != Evaluation::done) return answer;
        at.g[j] = slope_at_0(at.f, f1, f2, first, second);
        is_flat_[j] = f1 == at.f && (!central || f2 == at.f);
    }
    return Evaluation::done;
}

}  // namespace xel::optim::sparse
