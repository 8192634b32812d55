#include "optim/sparse_nlp/sequential_solver.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer most_resets = 2, most_rejected = 9;
constexpr Integer most_blind_steps = 20;  // in succession that don't bring x nearer to optimality
constexpr Integer many_superbasics = 200, few_minors = 3;

}  // namespace

Outcome outcome_of(Ending ending)
{
    switch (ending) {
        case Ending::optimal:
        case Ending::weak:
            return Outcome::optimal;
        case Ending::infeasible:
            return Outcome::infeasible;
        case Ending::unbounded:
            return Outcome::unbounded;
        case Ending::iteration_limit:
            return Outcome::too_many_iterations;
        case Ending::superbasic_limit:
            return Outcome::superbasic_limit;
        case Ending::no_room:
            return Outcome::no_room;
        case Ending::singular:
            return Outcome::singular;
        case Ending::no_memory:
            return Outcome::no_memory;
        case Ending::no_factors:
            return Outcome::internal;
        case Ending::indefinite:
        case Ending::inaccurate:
            break;
    }
    return Outcome::inaccurate;
}

SequentialSolver::SequentialSolver(WorkingProblem& problem, LinearisedProgram& subproblem, QuasiNewton& hessian,
                                   const SequentialRules& rules, bool only_feasible, MajorMonitor& monitor)
    : problem_(problem),
      p_(problem.p),
      sub_(subproblem),
      hessian_(hessian),
      rules_(rules),
      only_feasible_(only_feasible),
      monitor_(monitor),
      nonlinear_(p_.nonlinear_variables()),
      search_(problem, subproblem, rules.search, monitor),
      merit_(search_.merit),
      lagrangian_(problem, hessian, rules.search.sign),
      memory_(array(row_, p_.ncnln), array(new_y_, p_.ncnln))
{
}

// ---- The elastic weight ----

void SequentialSolver::set_weight(const FunctionValues& at)
{
    gradient_size_ = 1.0;
    if (!only_feasible_)
        gradient_size_ += mean_size(p_.nonln, at.g) + (p_.iobj > 0 ? problem_.of_objective_row() : 0.0);
    factor_ = rules_.elastic_weight;
    growth_ = 10.0;
    sub_.weight = gradient_size_ * factor_;
}

bool SequentialSolver::raise_weight()
{
    if (growth_ * factor_ > 1e10) return false;
    factor_ *= growth_;
    growth_ *= 10.0;
    sub_.weight = gradient_size_ * factor_;
    sub_.is_elastic = true;
    monitor_.elastic_weight_rises(sub_.weight);
    return true;
}

// ---- The quadratic program ----

void SequentialSolver::begin(double x[], const FunctionValues& at)
{
    merit_.reset_penalties();
    set_weight(at);
    problem_.find_rows(x, at, row_);
    most_violation_ = std::max(10.0 * sub_.largest_violation(row_), rules_.violation_limit);
    // The rows' values; those of nonlinear rows within their bounds.
    double* const slack = x + p_.n;
    std::fill_n(slack, p_.m, 0.0);
    for (Integer j = 0; j < p_.n; ++j)
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k)
            if (p_.ha[k] > p_.ncnln) slack[p_.ha[k] - 1] += p_.a[k] * x[j];
    for (Integer i = 0; i < p_.ncnln; ++i)
        slack[i] = std::min(std::max(row_[i], sub_.lower()[p_.n + i]), sub_.upper()[p_.n + i]);
    flags_.hessian = nonlinear_ > 0 ? 'R' : ' ';
    monitor_.major_begins(majors);
}

std::optional<Outcome> SequentialSolver::linearise(double x[], FunctionValues& at)
{
    minors = 0;
    if (std::exchange(renews_derivatives_, false)) {
        const Evaluation told = problem_.estimate_again(x, at);
        if (told != Evaluation::done) return told == Evaluation::stopped ? Outcome::stopped : Outcome::undefined;
    }
    sub_.linearise(at, x);
    if (p_.ncnln == 0 && has_basis_) return {};
    problem_.find_rows(x, at, row_);
    merit_.choose_slacks(row_, sub_.lower() + p_.n, sub_.upper() + p_.n, price(), x + p_.n);
    if (!has_basis_) return {};
    const Ending ending = sub_.factorise(false);
    if (ending != Ending::optimal) return outcome_of(ending);
    return {};
}

std::optional<Outcome> SequentialSolver::find_step(double x[])
{
    for (;;) {
        const bool was_elastic = sub_.is_elastic;
        // With many superbasic variables, to go on after the first bounds are met costs more than a new model is worth.
        const bool hurries = p_.ncnln == 0 && sub_.superbasics() > many_superbasics && !is_thorough_;
        ending_ = sub_.solve(hurries ? few_minors : rules_.most_minors, rules_.most_iterations - iterations);
        iterations += sub_.minors;
        minors += sub_.minors;
        flags_.subproblem = static_cast<char>(sub_.mark);
        flags_.feasibility = sub_.violations.count > 0 ? 'i' : ' ';
        if (ending_ != Ending::optimal && ending_ != Ending::iteration_limit && ending_ != Ending::superbasic_limit)
            return outcome_of(ending_);
        if (sub_.is_elastic && !was_elastic) {
            std::copy_n(row_, p_.ncnln, x + p_.n);
            merit_.choose_slacks(row_, sub_.lower() + p_.n, sub_.upper() + p_.n, sub_.weight, x + p_.n);
        }
        assess(x);
        if (!converged_ || feasible || !raise_weight()) return {};
    }
}

// What reduced costs promise where there is room to follow them, and slacks beyond their bounds where a way back pays.
double SequentialSolver::largest_slope(const double x[])
{
    // The norm of multipliers that grow with x hides any slope, but not from the terms of which it is the sum.
    constexpr double visible = 0.01;
    const double *const pi = sub_.multipliers(), *const lower = sub_.lower(), *const upper = sub_.upper();
    double largest = 0.0;
    slopes_visibly_ = false;
    const auto follow = [&](std::ptrdiff_t j, double value, double cost) {
        if (!(lower[j] < upper[j]) || cost == 0.0) return 0.0;
        const double slope = std::fabs(cost) * std::min(cost > 0.0 ? value - lower[j] : upper[j] - value, 1.0);
        largest = larger(largest, slope);
        return slope;
    };
    for (Integer j = 0; j < p_.n; ++j) {
        const double slope = follow(j, x[j], sub_.reduced_cost(j));
        slopes_visibly_ = slopes_visibly_ || slope > visible * sub_.size_of_costs(j);
    }
    for (Integer i = 0; i < p_.m; ++i) {
        // A slack may be on its bound when the row itself is still on the way.
        const std::ptrdiff_t j = std::ptrdiff_t{p_.n} + i;
        if (i + 1 != p_.iobj) follow(j, i < p_.ncnln ? row_[i] : x[j], pi[i]);
        if (!sub_.is_elastic || i >= p_.ncnln) continue;
        const double below = lower[j] - x[j], above = x[j] - upper[j];
        if (below > 0.0) largest = larger(largest, std::fabs(sub_.weight - pi[i]) * std::min(below, 1.0));
        if (above > 0.0) largest = larger(largest, std::fabs(sub_.weight + pi[i]) * std::min(above, 1.0));
    }
    return largest;
}

// How far x is from satisfying the conditions of optimality with the multipliers of the quadratic program.
void SequentialSolver::assess(const double x[])
{
    violations_ = p_.violations(x, rules_.search.feasibility);
    search_.take_step(x, violations_.sum);
    const double size = 1.0 + search_.x_norm;
    double row_error = 0.0;
    for (Integer i = 0; i < p_.ncnln; ++i) row_error = larger(row_error, std::fabs(merit_.e[i]) / size);
    relative_violation_ = sub_.largest_violation(row_) / size;
    feasible = relative_violation_ <= rules_.search.feasibility;
    optimality = largest_slope(x) / (1.0 + sub_.multiplier_norm());
    slopes_visibly_ = slopes_visibly_ && feasible;  // or else the violations matter more
    optimal_ = optimality < rules_.optimality && !slopes_visibly_;
    converged_ = optimal_ && (feasible || (row_error < rules_.search.feasibility && violations_.count > 0));
    if (p_.ncnln == 0) condition_ = sub_.condition();
}

void SequentialSolver::tell()
{
    if (last_told_ == majors) return;
    last_told_ = majors;
    monitor_.major({.major = majors,
                    .minors = minors,
                    .step = search_.length,
                    .merit = rules_.search.sign * merit_value_,
                    .violation = relative_violation_,
                    .optimality = optimality,
                    .penalty = merit_.penalty,
                    .superbasics = sub_.superbasics(),
                    .condition = condition_,
                    .feasible = feasible,
                    .optimal = optimal_,
                    .flags = flags_});
}

// Whether the run ends here. Or else it goes on as next_ says.
std::optional<Outcome> SequentialSolver::judge(const double x[], const FunctionValues& at)
{
    merit_value_ = search_.merit_at(x, at);
    next_ = Next::step;
    // A linear objective may have its minimum at a large value.
    const bool has_ray = sub_.mark == LinearisedProgram::Mark::unbounded;
    const double escaping = has_ray ? search_.objective(x, at.f) : p_.nonln > 0 ? rules_.search.sign * at.f : 0.0;
    if (feasible && escaping <= -0.1 * rules_.search.unbounded) {
        tell();
        return Outcome::unbounded;
    }
    // What forward differences can't tell from zero.
    const double unsure = (1.0 + std::fabs(at.f) + mean_size(p_.ncnln, at.c)) * rules_.search.f_precision /
                          rules_.search.forward_interval;
    bool& central = problem_.functions.central;
    if (uses_differences() && !central && optimality <= unsure) {
        use_central_differences(false);
        return {};
    }
    if (central && 10.0 * unsure < optimality && central_majors_ > 0) {
        central = false;
        flags_.differences = ' ';
    }
    tell();
    if (majors >= rules_.most_majors) {
        exceeded = ExceededLimit::major;
        return Outcome::too_many_iterations;
    }
    if (converged_) return feasible ? Outcome::optimal : Outcome::infeasible;
    if (ending_ == Ending::superbasic_limit) return Outcome::superbasic_limit;
    if (ending_ == Ending::iteration_limit && iterations >= rules_.most_iterations) {
        exceeded = ExceededLimit::all;
        return Outcome::too_many_iterations;
    }
    return {};
}

void SequentialSolver::use_central_differences(bool small_step)
{
    problem_.functions.central = renews_derivatives_ = true;
    central_majors_ = 0;
    flags_.differences = 'c';
    next_ = Next::linearise;
    monitor_.central_differences(small_step);
}

// ---- After the step ----

std::optional<Outcome> SequentialSolver::learn(const double x[], const FunctionValues& at)
{
    if (nonlinear_ == 0) return {};
    const std::optional<char> told = lagrangian_.teach({x, search_.length, sub_.start(), at, search_.found, new_y_});
    if (!told) return Outcome::stopped;
    flags_.learnt = *told;
    rejected_ = *told == 'n' ? rejected_ + 1 : 0;
    if (rejected_ > most_rejected && p_.ncnln > 0) {
        merit_.reset_penalties();
        std::fill_n(new_y_, p_.ncnln, 0.0);
        rejected_ = 0;
    }
    const QuasiNewton::Update& update = lagrangian_.update;
    if (update.was_scaled) flags_.learnt = *told == ' ' ? 's' : 'S';
    if (update.simplified != ' ') flags_.hessian = update.simplified;
    if (update.is_plain) resets_ = 0;
    sub_.follow_update(update, lagrangian_.change, lagrangian_.product);
    return {};
}

void SequentialSolver::accept(double x[], FunctionValues& at)
{
    std::copy_n(search_.point, std::ptrdiff_t{p_.n} + p_.m, x);
    std::copy_n(new_y_, p_.ncnln, merit_.y);
    problem_.copy(search_.found, at);
}

// ---- The major iterations. Each stage returns an outcome if the run ends with it. ----

std::optional<Outcome> SequentialSolver::advance(double x[], FunctionValues& at)
{
    const char differences = flags_.differences;
    flags_ = {};
    flags_.differences = differences;
    double curvature = 0.0;
    if (nonlinear_ > 0) {
        curvature = lagrangian_.along(search_.direction);
        if (curvature == 0.0 && nonlinear_ == p_.n && !std::exchange(was_reset_, true)) {
            reset_hessian();
            return {};
        }
    }
    if (p_.ncnln == 0) sub_.bring_onto_rows(search_.direction);  // long steps would magnify what it misses
    search_.choose_penalties(x, at, curvature);
    const bool has_ray = sub_.mark == LinearisedProgram::Mark::unbounded;
    if (p_.ncnln == 0 && has_ray && search_.is_endless(x)) return Outcome::unbounded;
    switch (search_.run(x, most_violation_, blind_steps_ < most_blind_steps)) {
        case MeritSearch::Ending::found:
            break;
        case MeritSearch::Ending::failed:
            return recover(at);
        case MeritSearch::Ending::stopped:
            return Outcome::stopped;
        case MeritSearch::Ending::undefined:
            return Outcome::undefined;
    }
    flags_.limit = search_.was_violating ? 'd' : search_.was_limited ? 'l' : ' ';
    if (optimality < 0.5 * best_optimality_) blind_steps_ = 0;
    else ++blind_steps_;
    best_optimality_ = std::min(best_optimality_, optimality);
    search_.follow_multipliers(new_y_);
    if (const auto outcome = learn(x, at)) return outcome;
    accept(x, at);
    ++majors;
    central_majors_ += problem_.functions.central;
    was_reset_ = is_thorough_ = false;
    monitor_.major_begins(majors);
    if (!sub_.is_elastic && !only_feasible_) set_weight(at);
    next_ = Next::linearise;
    return {};
}

void SequentialSolver::reset_hessian()
{
    sub_.reset_hessian();
    flags_.hessian = 'R';
    next_ = Next::linearise;
}

// What can be done where no step is any better.
std::optional<Outcome> SequentialSolver::recover(const FunctionValues& at)
{
    if (!is_exact()) return use_central_differences(true), std::nullopt;
    next_ = Next::linearise;
    if (p_.ncnln == 0 && ending_ == Ending::iteration_limit && !std::exchange(is_thorough_, true)) return {};
    const double reachable = uses_differences() ? 10.0 * rules_.search.forward_interval : 0.0;
    // Where rounding errors end a way down so far out, there is no end to it, or the units are wrong.
    const bool is_lost = feasible && slopes_visibly_ && search_.x_norm > 1e8;
    const bool is_beyond_limit = p_.nonln > 0 && std::fabs(at.f) >= 0.1 * rules_.search.unbounded;
    const bool is_near = (feasible || sub_.is_elastic) && !slopes_visibly_ &&
                         optimality < 100.0 * std::max(rules_.optimality, reachable);
    if (uses_differences() && feasible && !is_lost) {
        // Estimated derivatives can't be told from zero below this, nor a fall from the errors of the values.
        const double unsure = 10.0 * search_.noise();
        if (optimality <= unsure / rules_.central_interval || (is_near && std::fabs(search_.slope) <= unsure))
            return Outcome::optimal;
    }
    if (feasible && is_beyond_limit) return Outcome::unbounded;
    if (resets_ < most_resets && nonlinear_ > 0) {
        ++resets_;
        reset_hessian();
        merit_.reset_penalties();
        return {};
    }
    if (is_near) return feasible ? Outcome::inexact : Outcome::infeasible;
    if (minors >= rules_.most_minors) {
        exceeded = ExceededLimit::minor;
        return Outcome::too_many_iterations;
    }
    if (is_lost) return Outcome::unbounded;
    if (!search_.was_violating) return is_beyond_limit ? Outcome::unbounded : Outcome::no_progress;
    if (feasible) return Outcome::unbounded;
    if (!raise_weight()) return Outcome::violation_limit;
    next_ = Next::solve;
    return {};
}

Outcome SequentialSolver::run(double x[], const Integer state[], FunctionValues& at)
{
    begin(x, at);
    for (next_ = Next::linearise;;) {
        if (next_ == Next::linearise)
            if (const auto outcome = linearise(x, at)) return *outcome;
        if (!std::exchange(has_basis_, true))
            if (const Ending ending = sub_.begin(x, state); ending != Ending::optimal) return outcome_of(ending);
        if (const auto outcome = find_step(x)) return *outcome;
        if (const auto outcome = judge(x, at)) return *outcome;
        if (next_ != Next::step) continue;
        if (const auto outcome = advance(x, at)) return *outcome;
    }
}

}  // namespace xel::optim::sparse
