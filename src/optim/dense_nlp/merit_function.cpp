#include "optim/dense_nlp/merit_function.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

MeritFunction::MeritFunction(const SmoothProgram& program)
    : ncnlin(program.ncnlin()),
      program_(program),
      memory_(array(u, ncnlin), array(s, ncnlin), array(e, ncnlin), array(u_start, ncnlin), array(s_start, ncnlin),
              array(e_start, ncnlin), array(du, ncnlin), array(ds, ncnlin), array(rho_, ncnlin), array(needed_, ncnlin))
{
    if (!memory_) return;
    std::fill_n(rho_, ncnlin, 0.0);
    std::fill_n(u, ncnlin, 0.0);
}

MeritFunction::Value MeritFunction::begin(const Step& step, const Integer state[], bool was_cut, const Trace& trace)
{
    Value merit{program_.f, step.slope};
    if (ncnlin == 0) return merit;
    went_too_far_ = false;
    const std::ptrdiff_t linear = program_.linear.count();
    const double* const change = step.change + program_.nclin();
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        const bool is_violated = program_.violation(linear + i) != 0.0;
        if (is_violated && rho_[i] <= 0.0) rho_[i] = program_.usual_penalty(i);
        s[i] = best_slack(i);
        e[i] = program_.constraints.values[i] - s[i];
        ds[i] = e[i] + change[i];
        if (step.feasible) {
            choose_multiplier(i, step.lambda[linear + i], was_cut);
        } else {
            du[i] = 0.0;
            if (state[linear + i] < 0 || is_violated) ds[i] = 0.0;
        }
        merit.f -= u[i] * e[i];
        merit.slope -= du[i] * e[i] + u[i] * (change[i] - ds[i]);
    }

    trace_slacks(trace);
    trace.line(1, "e04ucn:\nQPCURV = %14.6e  GRDALF = %14.6e\n", step.curvature, merit.slope);

    if (step.feasible) {
        if (raise_penalties(merit.slope, step.curvature))
            trace.vector(2, "Penalty parameters ...\n", ncnlin, rho_, "%15.5e");
    } else {
        scale_ = limit;
        norm_of_rho_ = norm(ncnlin, rho_);
    }
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        merit.f += 0.5 * scale_ * rho_[i] * e[i] * e[i];
        merit.slope += scale_ * rho_[i] * e[i] * (change[i] - ds[i]);
    }
    std::copy_n(u, ncnlin, u_start);
    std::copy_n(s, ncnlin, s_start);
    std::copy_n(e, ncnlin, e_start);
    trace.line(1, "e04nch:\nSCALE = %14.6e  RHONRM = %14.6e  GRDALF = %14.6e\n", scale_, norm_of_rho_, merit.slope);
    return merit;
}

double MeritFunction::best_slack(std::ptrdiff_t i) const
{
    const LinearConstraints& bounds = program_.linear;
    const std::ptrdiff_t j = bounds.count() + i;
    const double best = program_.constraints.values[i] - bounded_quotient(u[i], scale_ * rho_[i]);
    return bounds.has_lower(j) && best <= bounds.bl[j] ? bounds.bl[j]
         : bounds.has_upper(j) && best >= bounds.bu[j] ? bounds.bu[j]
                                                       : best;
}

void MeritFunction::choose_multiplier(std::ptrdiff_t i, double lambda, bool was_cut)
{
    const double change = lambda - u[i];
    const bool lowers_m = change * e[i] >= 0.0, is_smaller = std::fabs(lambda) < std::fabs(u[i]);
    const bool still_counts = lambda != 0.0 || rho_[i] > 0.0;
    const bool at_once = lowers_m || (was_cut && is_smaller && still_counts);
    if (at_once) u[i] = lambda;
    du[i] = at_once ? 0.0 : change;
}

void MeritFunction::trace_slacks(const Trace& trace) const
{
    if (!trace.has(2)) return;
    x04aaz("e04ucu:\n   Violation          Slack\n");
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i)
        x04aaz(Text("%15.5e%15.5e\n", program_.violation(program_.linear.count() + i), s[i]));
}

// Raises the penalties to some with which the slope is at most half of -curvature: none where it is that without them.
// False: those would be too large.
bool MeritFunction::raise_penalties(double slope, double curvature)
{
    // With the least ones alone, constraints that curve would cut their steps.
    constexpr double ample = 1.5;
    // Penalties are shared by how far x is from each constraint, which has no unit of c. By e_i, rows of large numbers
    // would get everything, and the others pull x back too late.
    double fall = 0.0;  // of the slope, by the shares
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        const double length = norm(program_.n(), &program_.constraints.jacobian(i, 0));
        const double share = e[i] / (1.0 + length * length);
        needed_[i] = share * share;
        fall += needed_[i] * e[i] * e[i];
    }
    const double excess = slope + 0.5 * curvature;
    const auto [factor, failed] =
        excess <= 0.0 ? SafeQuotient<double>{0.0, false} : safe_quotient(ample * excess, fall);
    scale(ncnlin, factor, needed_);
    if (failed || !(norm(ncnlin, needed_) <= limit)) return false;

    scale_ = 1.0;
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        // Penalties fall only where they do so by more than half.
        const double lowered = std::sqrt(rho_[i] * (damping_ * program_.usual_penalty(i) + needed_[i]));
        if (lowered < 0.5 * rho_[i]) rho_[i] = lowered;
        rho_[i] = std::max(rho_[i], needed_[i]);
    }
    const double old = norm_of_rho_;
    norm_of_rho_ = norm(ncnlin, rho_);
    if (rising_ ? norm_of_rho_ < old : norm_of_rho_ > old) {
        rising_ = !rising_;
        damping_ *= 2.0;
    }
    return true;
}

void MeritFunction::move(double alfa, const double c[])
{
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        u[i] = u_start[i] + std::min(alfa, 1.0) * du[i];
        s[i] = s_start[i] + alfa * ds[i];
        e[i] = c[i] - s[i];
    }
}

double MeritFunction::value(double f)
{
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        if (overlooks(i)) {
            went_too_far_ = true;
            return INFINITY;
        }
        f += e[i] * (0.5 * scale_ * rho_[i] * e[i] - u[i]);
    }
    return f;
}

// Whether a constraint that has no part in M is violated out of all proportion to its size and its room before the
// step: log L >= max - 1.92 has little room, however large log L may be. Once a trial went too far, the next ones have
// to come back to about that room: from a violation just in proportion x would only creep back.
bool MeritFunction::overlooks(std::ptrdiff_t i) const
{
    constexpr double out_of_proportion = 1000.0;
    if (rho_[i] > 0.0 || u[i] != 0.0) return false;
    const double value = e[i] + s[i], before = e_start[i] + s_start[i];
    const double to_bound = program_.violation(program_.linear.count() + i, value), room = value + to_bound - before;
    const double allowed = went_too_far_
                             ? size_from_one(room)
                             : out_of_proportion * size_from_one(std::min(std::fabs(before), std::fabs(room)));
    return std::fabs(to_bound) > allowed;
}

double MeritFunction::slope(double alfa, double g, const double change[]) const
{
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        if (alfa <= 1.0) g -= du[i] * e[i];
        g += (scale_ * rho_[i] * e[i] - u[i]) * (change[i] - ds[i]);
    }
    return g;
}

}  // namespace xel::optim
