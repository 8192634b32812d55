#include "optim/sparse_nlp/sequential_solver.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "frame/finite.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer most_resets = 2;         // of the model between two steps
constexpr Integer most_blind_steps = 20;   // in succession that don't bring x nearer to optimality
constexpr Integer most_cut_programs = 20;  // in succession, by the limit on superbasic variables
constexpr Integer most_steps_astray = 30;  // in succession: from elsewhere the rows may be nearer
constexpr double tiny_step = 1e-3;         // as a part of what its program proposes
constexpr Integer most_paid_programs = 3;  // in succession: one may have multipliers that are too large
// Among linear rows a program takes a share of the iterations that are left, as if one step in four still needed as
// many, and at least a few. With less, thousands of variables need more steps than there are to leave their bounds;
// with more, iterations are spent on models that the next step replaces, and run out before the steps do. Hardly any
// run takes more than most_steps_ahead, however many it may.
constexpr Integer steps_per_share = 4, few_minors = 3, most_steps_ahead = 1000;
constexpr double heaviest = 1e10;  // elastic weight, by the gradient: more would hide the objective in rounding errors
constexpr double error_margin = 10.0;     // above the errors of values
constexpr double limit_share = 0.1;       // of the objective's limit: a step or two would pass it
constexpr double caution = 1e3;           // by which violations cost more where the run is to be cautious
constexpr double optimum_margin = 100.0;  // what can pass for an optimum, by the tolerance
constexpr double endless_distance = 1e8;  // of x on a way down that has no end: it began within some thousands

// Of the linear objective, as mean_size measures gradients.
double size_of_costs(const GivenNonlinearProgram& p)
{
    double sum = 0.0;
    for (Integer k = 0; p.iobj > 0 && k < p.ka[p.n]; ++k)
        if (p.ha[k] == p.iobj) sum += std::fabs(p.a[k]);
    return sum / std::sqrt(1.0 * p.n);
}

}  // namespace

Outcome outcome_of(ProgramEnding ending)
{
    using End = ProgramEnding;
    constexpr std::pair<End, Outcome> outcomes[] = {
        {End::optimal, Outcome::optimal},       {End::weak, Outcome::optimal},
        {End::infeasible, Outcome::infeasible}, {End::unbounded, Outcome::unbounded},
        {End::no_room, Outcome::no_room},       {End::iteration_limit, Outcome::too_many_iterations},
        {End::singular, Outcome::singular},     {End::superbasic_limit, Outcome::superbasic_limit},
        {End::no_memory, Outcome::no_memory},   {End::no_factors, Outcome::internal},
    };
    const auto found =
        std::find_if(std::begin(outcomes), std::end(outcomes), [=](auto& o) { return o.first == ending; });
    return found != std::end(outcomes) ? found->second : Outcome::inaccurate;
}

SequentialSolver::SequentialSolver(WorkingProblem& problem, LinearisedProgram& subproblem, HessianModel& hessian,
                                   const MajorRules& rules, bool only_feasible, NonlinearMonitor& monitor)
    : problem_(problem),
      p_(problem.p),
      sub_(subproblem),
      rules_(rules),
      only_feasible_(only_feasible),
      monitor_(monitor),
      nonlinear_(p_.nonlinear_variables()),
      size_of_costs_(size_of_costs(p_) * problem.of_objective_row()),
      search_(problem, subproblem, rules.search, monitor),
      merit_(search_.merit),
      lagrangian_(problem, hessian, rules.search.sign),
      memory_(array(row_, p_.ncnln), array(row_size_, p_.m), array(new_y_, p_.ncnln))
{
}

// ---- The elastic weight ----

void SequentialSolver::set_weight(const FunctionValues& at)
{
    gradient_size_ = 1.0;
    if (!only_feasible_)
        gradient_size_ += mean_size(p_.nonln, at.g) + (p_.iobj > 0 ? problem_.of_objective_row() : 0.0);
    factor_ = (rules_.search.is_cautious ? caution : 1.0) * rules_.elastic_weight;
    growth_ = 10.0;
    sub_.weight = gradient_size_ * factor_;
}

bool SequentialSolver::raise_weight()
{
    if (growth_ * factor_ > heaviest) return false;
    factor_ *= growth_;
    growth_ *= 10.0;
    // Linear costs count only now: many a run does better while violations are cheap.
    sub_.weight = (gradient_size_ + size_of_costs_) * factor_;
    sub_.is_elastic = true;
    monitor_.elastic_weight_rises(sub_.weight);
    return true;
}

// ---- The quadratic program ----

void SequentialSolver::begin(double x[], const FunctionValues& at)
{
    set_weight(at);
    problem_.find_rows(x, at, row_);
    double largest_row = 0.0;
    for (Integer i = 0; i < p_.ncnln; ++i) largest_row = std::max(largest_row, std::fabs(row_[i]));
    if (rules_.search.is_cautious) merit_.first_penalty = sub_.weight / (1.0 + largest_row);
    merit_.reset_penalties();
    constexpr double beside_start = 10.0;  // a start beside the rows isn't to be held there
    violation_limit_ = std::max(beside_start * sub_.largest_violation(row_), rules_.violation_limit);
    // The rows' values; those of nonlinear rows within their bounds.
    double* const slack = x + p_.n;
    p_.find_linear_part(x, slack);
    for (Integer i = 0; i < p_.ncnln; ++i)
        slack[i] = std::min(std::max(row_[i], sub_.lower()[p_.n + i]), sub_.upper()[p_.n + i]);
    flags_.hessian = nonlinear_ > 0 ? 'R' : ' ';
    monitor_.major_begins(majors);
}

std::optional<Outcome> SequentialSolver::linearise(double x[], FunctionValues& at)
{
    minors = 0;
    if (std::exchange(renews_derivatives_, false)) {
        const Evaluation answer = problem_.estimate_again(x, at);
        if (answer != Evaluation::done) return outcome_of(answer);
    }
    sub_.linearise(at, x);
    if (p_.ncnln == 0 && has_basis_) return {};
    problem_.find_rows(x, at, row_);
    merit_.choose_slacks(row_, sub_.lower() + p_.n, sub_.upper() + p_.n, sub_.price(), x + p_.n);
    if (!has_basis_) return {};
    const ProgramEnding ending = sub_.factorise(false);
    if (ending != ProgramEnding::optimal) return outcome_of(ending);
    return {};
}

std::optional<Outcome> SequentialSolver::find_step(double x[])
{
    for (;;) {
        const bool was_elastic = sub_.is_elastic;
        const Integer left = rules_.most_iterations - iterations;
        const Integer steps = std::min(rules_.most_majors - majors, most_steps_ahead);
        const Integer share = std::max(left / std::max(steps / steps_per_share, 1), few_minors);
        // A linear program is its own model, which no step replaces.
        const bool hurries = p_.ncnln == 0 && nonlinear_ > 0 && !past_.is_thorough;
        ending_ = sub_.solve(hurries ? std::min(share, rules_.most_minors) : rules_.most_minors, left, hurries);
        iterations += sub_.minors;
        minors += sub_.minors;
        was_hurried_ = hurries && ending_ == ProgramEnding::iteration_limit && sub_.minors < rules_.most_minors;
        flags_.subproblem = static_cast<char>(sub_.mark);
        flags_.feasibility = sub_.violations.count > 0 ? 'i' : ' ';
        if (ending_ != ProgramEnding::optimal && ending_ != ProgramEnding::iteration_limit &&
            ending_ != ProgramEnding::superbasic_limit)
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
// A cost counts for as far as the variable is from 0, or the terms of the row are large, and at least for 1.
double SequentialSolver::largest_slope(const double x[])
{
    // The norm of multipliers that grow with x hides any slope, but not from the terms of which it is the sum.
    constexpr double visible = 0.01;
    const double *const pi = sub_.multipliers(), *const lower = sub_.lower(), *const upper = sub_.upper();
    double largest = 0.0;
    slopes_visibly_ = false;
    const auto follow = [&](std::ptrdiff_t j, double value, double cost, double reach) {
        if (!(lower[j] < upper[j]) || cost == 0.0) return 0.0;
        const double slope = std::fabs(cost) * std::min(cost > 0.0 ? value - lower[j] : upper[j] - value, reach);
        largest = larger(largest, slope);
        return slope;
    };
    for (Integer j = 0; j < p_.n; ++j) {
        const double reach = std::max(1.0, std::fabs(x[j]));
        const double slope = follow(j, x[j], sub_.reduced_cost(j), reach);
        slopes_visibly_ = slopes_visibly_ || slope > visible * sub_.size_of_costs(j) * reach;
    }
    for (Integer i = 0; i < p_.m; ++i) {
        // A slack may be on its bound when the row itself is still on the way.
        const std::ptrdiff_t j = std::ptrdiff_t{p_.n} + i;
        if (i + 1 != p_.iobj) follow(j, i < p_.ncnln ? row_[i] : x[j], pi[i], std::max(1.0, row_size_[i]));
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
    search_.find_direction(x, violations_.sum);
    distance_ = mean_size(p_.n, x);
    double row_error = 0.0;
    relative_violation_ = 0.0;
    sub_.measure_rows(x, row_size_);
    for (Integer i = 0; i < p_.ncnln; ++i) {
        const double size = 1.0 + std::min(search_.x_norm, row_size_[i]);
        row_error = larger(row_error, std::fabs(merit_.e[i]) / size);
        relative_violation_ = larger(relative_violation_, p_.beyond(p_.n + i, row_[i]) / size);
    }
    feasible = relative_violation_ <= rules_.search.feasibility;
    optimality = largest_slope(x) / (1.0 + sub_.multiplier_norm());
    optimal_ = optimality < rules_.optimality && !is_sloping();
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
                    .merit = rules_.search.sign * merit_value_ * problem_.objective_unit(),
                    .violation = relative_violation_,
                    .optimality = optimality,
                    .penalty = merit_.penalty,
                    .superbasics = sub_.superbasics(),
                    .condition = condition_,
                    .feasible = feasible,
                    .optimal = optimal_,
                    .flags = flags_});
}

// The slope that forward differences can't tell from zero.
double SequentialSolver::unsure_slope(const FunctionValues& at) const
{
    return (1.0 + std::fabs(at.f) + mean_size(p_.ncnln, at.c)) * rules_.search.f_precision /
           rules_.search.forward_interval;
}

std::optional<Outcome> SequentialSolver::judge(const double x[], const FunctionValues& at)
{
    merit_value_ = search_.merit_at(x, at);
    objective_ = search_.objective(x, at.f);
    next_ = Next::step;
    if (!is_exact() && optimality <= unsure_slope(at)) {
        use_central_differences(false);
        return {};
    }
    tell();
    if (majors >= rules_.most_majors) return exceed(ExceededLimit::major);
    if (converged_) return feasible ? Outcome::optimal : Outcome::infeasible;
    if (past_.cut_programs >= most_cut_programs) return Outcome::superbasic_limit;
    if (!only_feasible_ && past_.steps_astray >= most_steps_astray) return Outcome::no_progress;
    if (ending_ == ProgramEnding::iteration_limit && iterations >= rules_.most_iterations)
        return exceed(ExceededLimit::all);
    return {};
}

Outcome SequentialSolver::exceed(ExceededLimit limit)
{
    exceeded = limit;
    return falls_without_end() ? Outcome::unbounded : Outcome::too_many_iterations;
}

void SequentialSolver::use_central_differences(bool small_step)
{
    problem_.functions.central = renews_derivatives_ = true;
    flags_.differences = 'c';
    next_ = Next::linearise;
    monitor_.central_differences(small_step);
}

// Rows with large terms aren't held to a limit for small ones. It never falls: no step could lead back from a violation
// that an earlier one was allowed.
void SequentialSolver::raise_violation_limit()
{
    constexpr double beside_terms = 0.1;  // of each row at x
    for (Integer i = 0; i < p_.ncnln; ++i) violation_limit_ = std::max(violation_limit_, beside_terms * row_size_[i]);
}

// ---- After the step ----

std::optional<Outcome> SequentialSolver::learn(const double x[], const FunctionValues& at)
{
    if (nonlinear_ == 0) return {};
    const std::optional<char> lesson = lagrangian_.teach({x, search_.length, sub_.start(), at, search_.found, new_y_});
    if (!lesson) return Outcome::stopped;
    flags_.learnt = *lesson;
    const HessianModel::Update& update = lagrangian_.update;
    if (update.was_scaled) flags_.learnt = *lesson == ' ' ? 's' : 'S';
    if (update.simplified != ' ') flags_.hessian = update.simplified;
    sub_.follow_update(update, lagrangian_.change, lagrangian_.product);
    return {};
}

void SequentialSolver::accept(double x[], FunctionValues& at)
{
    std::copy_n(search_.point, std::ptrdiff_t{p_.n} + p_.m, x);
    std::copy_n(new_y_, p_.ncnln, merit_.y);
    problem_.copy(search_.found, at);
    // Where the program has no minimum, it would pay for any violations.
    const bool pays = sub_.mark == LinearisedProgram::Mark::unbounded || sub_.violations.sum > 2.0 * violations_.sum;
    const bool is_astray = !feasible && (search_.was_at_dead_end || search_.length < tiny_step);
    past_.renew(optimality, ending_ == ProgramEnding::superbasic_limit, pays, is_astray);
    feasible = false;  // until that is known of this point
    ++majors;
}

void SequentialSolver::Past::renew(double optimality, bool was_cut, bool pays, bool is_astray)
{
    cut_programs = was_cut ? cut_programs + 1 : 0;
    paid_programs = pays ? paid_programs + 1 : 0;
    steps_astray = is_astray ? steps_astray + 1 : 0;
    blind_steps = optimality < 0.5 * best_optimality ? 0 : blind_steps + 1;
    best_optimality = std::min(best_optimality, optimality);
    resets = 0;
    is_thorough = false;
}

// ---- The major iterations. Each stage returns an outcome if the run ends with it. ----

std::optional<Outcome> SequentialSolver::advance(double x[], FunctionValues& at)
{
    flags_ = {.differences = flags_.differences};
    if (p_.ncnln == 0) sub_.bring_onto_rows(search_.direction);
    search_.choose_penalties(x, at, nonlinear_ > 0 ? lagrangian_.along(search_.direction) : 0.0);
    // A program begins at the solution of the last one, not at x. Left early, it may not have come below x yet.
    if (was_hurried_ && search_.slope >= 0.0) {
        past_.is_thorough = true;
        next_ = Next::solve;
        return {};
    }
    // A ray of linear variables is proof enough: the step may end where it begins.
    if (p_.ncnln == 0 && sub_.has_linear_ray()) return Outcome::unbounded;
    raise_violation_limit();
    switch (search_.run(x, at, violation_limit_, past_.blind_steps < most_blind_steps)) {
        case MeritSearch::Ending::found:
            break;
        case MeritSearch::Ending::failed:
            return recover();
        case MeritSearch::Ending::stopped:
            return Outcome::stopped;
        case MeritSearch::Ending::undefined:
            return Outcome::undefined;
    }
    flags_.limit = search_.was_violating ? 'd' : search_.was_limited ? 'l' : ' ';
    search_.follow_multipliers(new_y_);
    if (const auto outcome = learn(x, at)) return outcome;
    accept(x, at);
    monitor_.major_begins(majors);
    if (!only_feasible_) {
        if (!sub_.is_elastic) set_weight(at);
        else if (past_.paid_programs >= most_paid_programs && raise_weight()) past_.paid_programs = 0;
    }
    next_ = Next::linearise;
    return {};
}

void SequentialSolver::reset_hessian()
{
    sub_.reset_hessian();
    flags_.hessian = 'R';
    next_ = Next::linearise;
}

// ---- Where no step is any better ----

// Whether the solution is so near that what is left may be rounding errors, in derivatives too where they are
// estimated.
bool SequentialSolver::is_near() const
{
    const double reachable = uses_differences() ? 10.0 * rules_.search.forward_interval : 0.0;
    return !is_sloping() && optimality < optimum_margin * std::max(rules_.optimality, reachable);
}

// Estimated derivatives can't be told from zero below this, nor a fall from the errors of the values.
bool SequentialSolver::is_as_exact_as_differences() const
{
    const double unsure = error_margin * search_.noise();
    return uses_differences() && feasible && !is_sloping() &&
           (optimality <= unsure / rules_.central_interval || (is_near() && std::fabs(search_.slope) <= unsure));
}

// Whether a way down has no end: a ray of linear variables that begins here, or a slope that is still visible far out,
// where the objective is below 0. Sums of squares may be as large.
bool SequentialSolver::has_endless_way() const
{
    const bool has_ray = feasible && sub_.has_linear_ray();
    return has_ray || (objective_ < 0.0 && slopes_visibly_ && distance_ > endless_distance);
}

// Whether more steps would only lead on, below the limit. Before it they may have ended on the way to a far optimum.
bool SequentialSolver::falls_without_end() const
{
    return feasible && !converged_ && past_.blind_steps >= most_blind_steps && is_below_limit();
}

std::optional<Outcome> SequentialSolver::recover()
{
    if (!is_exact()) return use_central_differences(true), std::nullopt;
    if (is_as_exact_as_differences()) return Outcome::optimal;
    next_ = Next::linearise;
    if (problem_.functions.doubt_steep_slopes()) return renews_derivatives_ = true, std::nullopt;
    if (was_hurried_) return past_.is_thorough = true, std::nullopt;
    if (nonlinear_ > 0 && past_.resets < most_resets) {
        ++past_.resets;
        reset_hessian();
        return {};
    }
    if (!feasible && search_.was_violating && raise_weight()) return next_ = Next::solve, std::nullopt;
    return obstacle();
}

bool SequentialSolver::is_below_limit() const { return objective_ <= -limit_share * search_.unbounded(); }

Outcome SequentialSolver::obstacle()
{
    if (feasible && is_near()) return Outcome::inexact;
    if (!feasible && ((is_near() && sub_.violations.count > 0) || search_.was_at_dead_end)) return Outcome::infeasible;
    if (ending_ == ProgramEnding::superbasic_limit) return Outcome::superbasic_limit;
    if (is_below_limit()) return Outcome::unbounded;
    if (minors >= rules_.most_minors) return exceed(ExceededLimit::minor);
    if (has_endless_way()) return Outcome::unbounded;
    return search_.was_violating ? Outcome::violation_limit : Outcome::no_progress;
}

Outcome SequentialSolver::run(double x[], const Integer state[], FunctionValues& at)
{
    begin(x, at);
    for (next_ = Next::linearise;;) {
        if (next_ == Next::linearise)
            if (const auto outcome = linearise(x, at)) return *outcome;
        if (!std::exchange(has_basis_, true))
            if (const ProgramEnding ending = sub_.begin(x, state); ending != ProgramEnding::optimal)
                return outcome_of(ending);
        if (const auto outcome = find_step(x)) return *outcome;
        if (const auto outcome = judge(x, at)) return *outcome;
        if (next_ != Next::step) continue;
        if (const auto outcome = advance(x, at)) return *outcome;
    }
}

}  // namespace xel::optim::sparse
