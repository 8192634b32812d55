#include "optim/sparse_nlp/sequential_solver.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_nlp/step_search.hpp"

namespace xel::optim::sparse {
namespace {

constexpr double sufficient = 1e-4;  // share of the promised fall that a step must bring
constexpr Integer most_idle = 20;    // steps that neither lower the merit function nor bring x nearer to optimality
constexpr Integer most_corrections = 4, most_restorations = 3;
constexpr Integer few_minors = 3;
constexpr Integer most_crowded = 20;  // quadratic programs in succession that end for lack of superbasic variables

double mean_size(Integer n, const double x[]) { return n == 0 ? 0.0 : absolute_sum(n, x) / std::sqrt(1.0 * n); }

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

SequentialSolver::SequentialSolver(const NonlinearProgram& program, NonlinearFunctions& functions,
                                   LinearisedProgram& subproblem, QuasiNewton& hessian, const SequentialRules& rules,
                                   MajorMonitor& monitor)
    : p_(program),
      functions_(functions),
      sub_(subproblem),
      hessian_(hessian),
      rules_(rules),
      monitor_(monitor),
      nonlinear_(program.nonlinear_variables()),
      elements_(program.jacobian_elements()),
      memory_(array(trial_.g, program.nonln), array(trial_.c, program.ncnln), array(trial_.jacobian, elements_),
              array(trial_x_, program.n), array(weight_, program.ncnln), array(linear_, program.m),
              array(row_, program.m), array(shift_, program.ncnln), array(s_, nonlinear_), array(y_, nonlinear_),
              array(direction_, program.n), array(duals_, program.ncnln), array(best_g_, program.nonln),
              array(straight_, program.n))
{
    if (!memory_) return;
    std::fill_n(weight_, p_.ncnln, 0.0);
}

void SequentialSolver::expect(const double multipliers[])
{
    for (Integer i = 0; i < p_.ncnln; ++i) weight_[i] = is_finite(multipliers[i]) ? std::fabs(multipliers[i]) : 0.0;
}

double SequentialSolver::noise(double value) const
{
    return std::max(rules_.f_precision, precision) * (1.0 + std::fabs(value));
}

double SequentialSolver::objective(const double x[], const FunctionValues& at) const
{
    double f = p_.nonln > 0 ? at.f : 0.0;
    for (Integer j = 0; p_.iobj > 0 && j < p_.n; ++j)
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k)
            if (p_.ha[k] == p_.iobj) f += p_.a[k] * x[j];
    return sign() * f;
}

double SequentialSolver::merit(const double x[], const FunctionValues& at)
{
    double sum = objective(x, at);
    std::copy_n(at.c, p_.ncnln, row_);
    for (Integer j = p_.njnln; p_.ncnln > 0 && j < p_.n; ++j)
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k)
            if (p_.ha[k] <= p_.ncnln) row_[p_.ha[k] - 1] += p_.a[k] * x[j];
    for (Integer i = 0; i < p_.ncnln; ++i) sum += weight_[i] * p_.beyond(p_.n + i, row_[i]);
    return sum;
}

// ---- The quadratic program ----

Outcome SequentialSolver::find_step(const double x[])
{
    is_partial_ = has_ray_ = false;
    sub_.limit(elastic_ && reach_ > 0.0 ? reach_ : rules_.longest_change);
    for (bool limited = false, renewed = false;;) {
        sub_.elastic_weight = elastic_weight = elastic_ ? price() : 0.0;
        // With many superbasic variables, to go on after the first bounds are met costs more than a new model is worth.
        const bool hurries = superbasics > rules_.many_superbasics && !is_thorough_;
        const Integer most_minors = hurries ? few_minors : rules_.most_minors;
        sub_.most_iterations = std::min(rules_.most_iterations - iterations, std::max(most_minors, 1));
        const SolverResult result = sub_.solve(x);
        iterations += result.iterations;
        minors_ += result.iterations;
        superbasics = result.superbasics;
        switch (result.ending) {
            case Ending::optimal:
            case Ending::weak:
                crowded_ = 0;
                // Of a step that leads far beyond what is linear hardly anything would be left.
                if (p_.ncnln > 0 && !limited &&
                    mean_size(p_.n, sub_.step) > 10.0 * rules_.step_limit * (1.0 + x_norm_)) {
                    limited = true;
                    sub_.limit(rules_.step_limit);
                    continue;
                }
                return Outcome::optimal;
            case Ending::infeasible:
                if (p_.ncnln == 0) return Outcome::infeasible;
                if (elastic_) return Outcome::inaccurate;
                begin_elastic(true);
                continue;
            case Ending::unbounded:
                // Along a ray of linear variables.
                if (p_.ncnln == 0) return Outcome::unbounded;
                if (limited) return Outcome::inaccurate;
                limited = has_ray_ = true;
                sub_.limit(1e3);
                continue;
            case Ending::iteration_limit:
                if (iterations >= rules_.most_iterations) {
                    exceeded = ExceededLimit::all;
                    return Outcome::too_many_iterations;
                }
                if (result.infeasible > 0) continue;
                is_partial_ = true;
                return Outcome::optimal;
            case Ending::superbasic_limit:
                // Others may reach their bounds before long.
                if (result.infeasible > 0 || ++crowded_ > most_crowded) return Outcome::superbasic_limit;
                is_partial_ = true;
                return Outcome::optimal;
            case Ending::indefinite:
            case Ending::inaccurate:
                if (renewed || nonlinear_ == 0) return Outcome::inaccurate;
                renewed = true;
                reset_hessian();
                continue;
            default:
                return outcome_of(result.ending);
        }
    }
}

// How far x is from satisfying the conditions of optimality with the multipliers of the quadratic program.
void SequentialSolver::assess(const double x[])
{
    const double weight = sub_.elastic_weight;
    double largest = 0.0, duals = 0.0;
    violation = largest_violation_ = 0.0;
    violated = 0;
    const auto meet = [&](double cost, double value, std::ptrdiff_t j) {
        if (!(p_.bl[j] < p_.bu[j])) return;
        const double room = cost > 0.0 ? value - p_.bl[j] : p_.bu[j] - value;
        largest = larger(largest, std::fabs(cost) * std::min(std::max(room, 0.0), 1.0));
    };
    for (Integer j = 0; j < p_.n; ++j) meet(sub_.reduced_cost(j), x[j], j);
    for (Integer i = 0; i < p_.m; ++i) {
        const std::ptrdiff_t j = std::ptrdiff_t{p_.n} + i;
        const double pi = sub_.dual(i), beyond = i < p_.ncnln ? p_.beyond(j, sub_.activity[i]) : 0.0;
        duals += std::fabs(pi);
        violated += beyond > rules_.feasibility * (1.0 + x_norm_);
        violation += beyond;
        largest_violation_ = larger(largest_violation_, beyond);
        if (beyond > 0.0 && weight > 0.0)
            largest = larger(largest, std::fabs(weight - std::fabs(pi)) * std::min(beyond, 1.0));
        else if (i + 1 != p_.iobj) meet(pi, sub_.activity[i], j);
    }
    optimality = largest / std::max(1.0, duals / std::sqrt(1.0 * p_.m));
    feasible = largest_violation_ <= rules_.feasibility * (1.0 + x_norm_);
}

// They exceed the multipliers, so that the merit function has its minimum at the solution.
void SequentialSolver::choose_weights()
{
    const double least = 0.01 * gradient_size_;
    if (restores_) std::fill_n(weight_, p_.ncnln, 1.0);
    for (Integer i = 0; !restores_ && i < p_.ncnln; ++i) {
        const double enough = larger(1.1 * std::fabs(sub_.dual(i)), least);
        weight_[i] =
            elastic_ ? sub_.elastic_weight : larger(enough, std::min(0.5 * (weight_[i] + enough), 10.0 * enough));
    }
    penalty = norm(p_.ncnln, weight_);
}

void SequentialSolver::begin_elastic(bool infeasible)
{
    elastic_ = true;
    monitor_.elastic_begins(infeasible, price());
}

// The violations have a minimum beside the objective. Whether they have one of their own is told best without it.
bool SequentialSolver::restores_feasibility()
{
    if (restores_ || restorations_ == most_restorations) return false;
    ++restorations_;
    restores_ = elastic_ = true;
    monitor_.feasibility_begins();
    begin_anew();
    return true;
}

void SequentialSolver::resume()
{
    restores_ = false;
    factor_ = std::max(1.0, factor_ * std::pow(100.0, restorations_));
    monitor_.elastic_weight_rises(price());
    begin_anew();
}

void SequentialSolver::begin_anew()
{
    if (nonlinear_ > 0) reset_hessian();
    std::fill_n(weight_, p_.ncnln, 0.0);
    still_ = resets_ = 0;
    best_optimality_ = HUGE_VAL;
}

void SequentialSolver::reset_hessian()
{
    hessian_.reset();
    since_reset_ = 0;
    was_reset_ = true;
    monitor_.hessian_reset();
}

// ---- The search along the step ----

void SequentialSolver::move(const double x[], double alfa)
{
    for (Integer j = 0; j < p_.n; ++j)
        trial_x_[j] = std::min(std::max(x[j] + alfa * direction_[j], p_.bl[j]), p_.bu[j]);
    // On the bounds exactly.
    for (Integer j = 0; alfa == 1.0 && j < p_.n; ++j) {
        if (sub_.state[j] == 0 && std::fabs(trial_x_[j] - p_.bl[j]) <= 1e-10 * (1.0 + std::fabs(x[j])))
            trial_x_[j] = p_.bl[j];
        if (sub_.state[j] == 1 && std::fabs(trial_x_[j] - p_.bu[j]) <= 1e-10 * (1.0 + std::fabs(x[j])))
            trial_x_[j] = p_.bu[j];
    }
}

// An objective beyond all limits counts as undefined, too.
Evaluation SequentialSolver::evaluate_trial(bool all)
{
    is_complete_ = all;
    const Evaluation told = all ? functions_.evaluate_all(trial_x_, trial_) : functions_.evaluate(trial_x_, trial_);
    const bool is_wild = p_.nonln > 0 && told == Evaluation::done && std::fabs(trial_.f) > rules_.unbounded;
    return is_wild ? Evaluation::undefined : told;
}

// Steps of full length that follow the nonlinear rows better and better.
SequentialSolver::Search SequentialSolver::search_corrected(const double x[], double value)
{
    std::copy_n(direction_, p_.n, straight_);
    for (Integer tries = 0; tries < most_corrections && corrects(x); ++tries) {
        std::copy_n(sub_.step, p_.n, direction_);
        move(x, 1.0);
        const Evaluation told = evaluate_trial(false);
        if (told == Evaluation::stopped) return Search::stopped;
        if (told == Evaluation::undefined) break;
        const double now = merit(trial_x_, trial_);
        if (now <= merit_ + sufficient * slope_) return Search::found;
        if (!(now - merit_ < 0.5 * (value - merit_))) break;
        value = now;
    }
    std::copy_n(straight_, p_.n, direction_);
    return Search::failed;
}

// Makes up for the curvature of the rows, as trial_x_ has shown it. False: that step is much longer.
bool SequentialSolver::corrects(const double x[])
{
    sub_.multiply(direction_, linear_);
    for (Integer i = 0; i < p_.ncnln; ++i) shift_[i] = row_[i] - sub_.activity[i] - linear_[i];
    const double size = absolute_sum(p_.n, direction_);
    const SolverResult result = sub_.solve(x, shift_);
    iterations += result.iterations;
    minors_ += result.iterations;
    lacks_memory_ = result.ending == Ending::no_memory;
    if (result.ending != Ending::optimal && result.ending != Ending::weak) return false;
    return absolute_sum(p_.n, sub_.step) <= 2.0 * size;
}

SequentialSolver::Search SequentialSolver::search(const double x[], const FunctionValues& at)
{
    std::copy_n(sub_.step, p_.n, direction_);
    for (Integer i = 0; i < p_.ncnln; ++i) duals_[i] = sub_.dual(i);
    merit_ = merit(x, at);
    slope_ = dot(p_.n, sub_.gradient, direction_);
    sub_.multiply(direction_, linear_);
    const double limit = std::min(rules_.step_limit * (1.0 + x_norm_) / std::max(step_norm_, smallest), longest_);
    was_violating_ = false;
    const Search found = p_.ncnln == 0 ? search_objective(x, at, limit) : search_merit(x, limit);
    was_limited_ = found == Search::found && alfa_ >= limit;
    return found;
}

// The merit function has edges, where the nonlinear rows meet their bounds: steps are only shortened.
SequentialSolver::Search SequentialSolver::search_merit(const double x[], double limit)
{
    // What the linearised rows promise.
    for (Integer i = 0; i < p_.ncnln; ++i)
        slope_ +=
            weight_[i] * (p_.beyond(p_.n + i, sub_.activity[i] + linear_[i]) - p_.beyond(p_.n + i, sub_.activity[i]));
    const double unsure = 10.0 * noise(merit_);
    bool was_defined = false;
    double alfa = std::min(1.0, limit);
    for (Integer tries = 0; tries < 40; ++tries) {
        alfa_ = alfa;
        move(x, alfa);
        const Evaluation told = evaluate_trial(tries == 0 && !functions_.uses_differences());
        if (told == Evaluation::stopped) return Search::stopped;
        if (told == Evaluation::undefined) {
            if (tries == 0) monitor_.search_restarts();
            alfa *= 0.1;
            continue;
        }
        was_defined = true;
        const double value = merit(trial_x_, trial_);
        double worst = 0.0;
        for (Integer i = 0; i < p_.ncnln; ++i) worst = larger(worst, p_.beyond(p_.n + i, row_[i]));
        if (!(worst <= most_violation_)) {
            was_violating_ = true;
            alfa *= 0.1;
            continue;
        }
        const bool is_lost = alfa * std::fabs(slope_) < 10.0 * unsure;
        if (value <= merit_ + sufficient * alfa * slope_ + (is_lost ? unsure : 0.0)) return Search::found;
        if (alfa == 1.0) {
            const Search corrected = search_corrected(x, value);
            if (corrected != Search::failed) return corrected;
        }
        const double fitted = -0.5 * slope_ * alfa * alfa / (value - merit_ - slope_ * alfa);
        alfa = is_finite(fitted) ? std::min(std::max(fitted, 0.1 * alfa), 0.5 * alfa) : 0.1 * alfa;
        if (alfa * step_norm_ <= precision * (1.0 + x_norm_)) break;
    }
    return !was_defined ? Search::undefined : was_violating_ ? Search::violating : Search::failed;
}

// How far the direction can be followed within the bounds and the linear rows; at least 1.
double SequentialSolver::room(const double x[]) const
{
    double most = 1e20 / std::max(step_norm_, smallest);
    const auto meet = [&](std::ptrdiff_t j, double value, double change) {
        if (std::fabs(change) <= 1e-11 * step_norm_) return;
        if (change > 0.0 ? p_.has_upper(j) : p_.has_lower(j))
            most = std::min(most, ((change > 0.0 ? p_.bu[j] : p_.bl[j]) - value) / change);
    };
    for (Integer j = 0; j < p_.n; ++j) meet(j, x[j], direction_[j]);
    for (Integer i = 0; i < p_.m; ++i) meet(std::ptrdiff_t{p_.n} + i, sub_.activity[i], linear_[i]);
    return std::max(most, 1.0);
}

// The objective alone is smooth.
SequentialSolver::Search SequentialSolver::search_objective(const double x[], const FunctionValues& at, double limit)
{
    const bool slopes = rules_.searches_with_slopes && !functions_.uses_differences();
    double longest = std::min(limit, p_.nonln > 0 ? room(x) : 1.0);
    const double unit = negligible * (1.0 + x_norm_) / std::max(step_norm_, smallest);
    for (double first = std::min(1.0, limit);;) {
        StepSearch search{.uses_slopes = slopes,
                          .slope0 = (1.0 - sufficient) * slope_,
                          .target_slope = (rules_.search_slope - sufficient) * std::fabs(slope_),
                          .noise = noise(merit_),
                          .longest = longest,
                          .absolute = std::min(unit, longest),
                          .relative = negligible,
                          .least = 1e-3 * std::min(unit, longest)};
        Evaluation told = Evaluation::done;
        double best_f = at.f;
        for (search.start(first); !search.done && told == Evaluation::done;) {
            alfa_ = search.step;
            move(x, search.step);
            told = evaluate_trial(slopes);
            if (told != Evaluation::done) break;
            double slope = 0.0;
            if (slopes) {
                slope = dot(p_.n, sub_.gradient, direction_);
                for (Integer j = 0; j < p_.nonln; ++j) slope += sign() * (trial_.g[j] - at.g[j]) * direction_[j];
            }
            search.take(merit(trial_x_, trial_) - merit_ - sufficient * search.step * slope_,
                        slope - sufficient * slope_);
            if (!search.improved) continue;
            best_f = trial_.f;
            if (slopes) std::copy_n(trial_.g, p_.nonln, best_g_);
        }
        if (told == Evaluation::stopped) return Search::stopped;
        if (told == Evaluation::undefined) {
            monitor_.search_restarts();
            longest = first = 0.1 * alfa_;
            if (longest * step_norm_ <= precision * (1.0 + x_norm_)) return Search::undefined;
            continue;
        }
        if (search.failed()) return Search::failed;
        alfa_ = search.best_step;
        move(x, alfa_);
        trial_.f = best_f;
        if (slopes) std::copy_n(best_g_, p_.nonln, trial_.g);
        return Search::found;
    }
}

// ---- After the step ----

// The change of the Lagrangian's gradient, with the multipliers of the step at both ends.
void SequentialSolver::learn(const double x[], const FunctionValues& at)
{
    if (nonlinear_ == 0) return;
    for (Integer j = 0; j < nonlinear_; ++j) {
        s_[j] = trial_x_[j] - x[j];
        y_[j] = j < p_.nonln ? sign() * (trial_.g[j] - at.g[j]) : 0.0;
    }
    Integer element = 0;
    for (Integer j = 0; j < p_.njnln; ++j)
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1] && p_.ha[k] <= p_.ncnln; ++k, ++element)
            y_[j] -= duals_[p_.ha[k] - 1] * (trial_.jacobian[element] - at.jacobian[element]);
    hessian_.update(s_, y_, superbasics > nonlinear_ / 3);
}

Evaluation SequentialSolver::accept(double x[], FunctionValues& at)
{
    if (!is_complete_)
        if (const Evaluation told = functions_.evaluate_all(trial_x_, trial_); told != Evaluation::done) return told;
    learn(x, at);
    // The next quadratic program begins at the solution of this one.
    for (Integer j = 0; j < p_.n; ++j) sub_.step[j] = x[j] + direction_[j] - trial_x_[j];
    std::copy_n(trial_x_, p_.n, x);
    at.f = trial_.f;
    std::copy_n(trial_.g, p_.nonln, at.g);
    std::copy_n(trial_.c, p_.ncnln, at.c);
    std::copy_n(trial_.jacobian, elements_, at.jacobian);
    return Evaluation::done;
}

// Rounding errors, and those of estimated derivatives, set an end to what can be reached.
bool SequentialSolver::stands_still(double merit)
{
    fallen_ += merit_ - merit;
    const bool falls = !(fallen_ <= noise(merit)), nears = !(optimality >= 0.9 * best_optimality_);
    if (falls) fallen_ = 0.0;
    if (nears) best_optimality_ = optimality;
    still_ = falls || nears ? 0 : still_ + 1;
    // With many directions to learn, optimality goes up and down for long.
    return still_ > (superbasics > rules_.many_superbasics ? 5 * most_idle : most_idle);
}

void SequentialSolver::tell(const double x[], const FunctionValues& at, bool optimal)
{
    monitor_.major({.major = majors,
                    .minors = minors_,
                    .step = alfa_,
                    .merit = (sign() < 0.0 ? -1.0 : 1.0) * merit(x, at),
                    .violation = largest_violation_ / (1.0 + x_norm_),
                    .optimality = optimality,
                    .penalty = penalty,
                    .superbasics = superbasics,
                    .feasible = feasible,
                    .optimal = optimal,
                    .was_limited = was_limited_,
                    .was_violating = was_violating_,
                    .central = functions_.central,
                    .elastic = elastic_ && !feasible,
                    .was_reset = std::exchange(was_reset_, false)});
}

// ---- The major iterations. Each stage returns an outcome if the run ends with it. ----

std::optional<Outcome> SequentialSolver::linearise(const double x[], FunctionValues& at)
{
    minors_ = 0;
    monitor_.major_begins(majors);
    if (std::exchange(renews_, false)) {
        const Evaluation told = functions_.evaluate_all(x, at);
        if (told != Evaluation::done) return told == Evaluation::stopped ? Outcome::stopped : Outcome::undefined;
    }
    x_norm_ = mean_size(p_.n, x);
    sub_.linearise(at, sign(), x);
    if (!elastic_) gradient_size_ = 1.0 + mean_size(p_.n, sub_.gradient);
    Outcome outcome = find_step(x);
    // Beyond this, a price on violations does better than multipliers without end.
    double largest = 0.0;
    for (Integer i = 0; i < p_.ncnln; ++i) largest = larger(largest, std::fabs(sub_.dual(i)));
    if (outcome == Outcome::optimal && !elastic_ && !(largest <= price())) {
        begin_elastic(false);
        outcome = find_step(x);
    }
    elastic_ = restores_ || (elastic_ && sub_.stretches());  // or else the rows can be met again, at a fair price
    step_norm_ = mean_size(p_.n, sub_.step);
    assess(x);
    if (outcome != Outcome::optimal) return outcome;
    if (most_violation_ == 0.0)
        most_violation_ = std::max(10.0 * largest_violation_, rules_.violation_limit * (1.0 + x_norm_));
    choose_weights();
    return {};
}

// moves: there is a step to take, rather than another way to look at this point.
std::optional<Outcome> SequentialSolver::judge(const double x[], const FunctionValues& at, bool& moves)
{
    moves = false;
    const bool optimal = !is_partial_ && optimality <= rules_.optimality;
    tell(x, at, optimal);
    if (restores_ && feasible) return resume(), std::nullopt;
    if (optimal && feasible && is_exact()) return Outcome::optimal;
    if (optimal && !feasible && elastic_) {
        if (restores_feasibility()) return {};
        return Outcome::infeasible;
    }
    // A linear objective may have its minimum at a large value.
    const double escaping = has_ray_ ? objective(x, at) : p_.nonln > 0 ? at.f : 0.0;
    if (feasible && std::fabs(escaping) >= 0.1 * rules_.unbounded) return Outcome::unbounded;
    if (majors >= rules_.most_majors) {
        exceeded = ExceededLimit::major;
        return Outcome::too_many_iterations;
    }
    if (!is_exact() && optimality <= std::max(10.0 * rules_.forward_interval, rules_.optimality))
        return use_central_differences(false), std::nullopt;
    moves = true;
    return {};
}

std::optional<Outcome> SequentialSolver::advance(double x[], FunctionValues& at)
{
    Search found = search(x, at);
    if (lacks_memory_) return Outcome::no_memory;
    if (found == Search::found) {
        const Evaluation told = accept(x, at);
        if (told == Evaluation::done) {
            longest_ = HUGE_VAL;
            adapt_reach(x);
            ++majors;
            ++since_reset_;
            const double now = merit(x, at);
            // Where a step must be this short and gains this little, it's the forward differences that lead astray.
            if (!is_exact() && alfa_ < 0.01 && !(merit_ - now > rules_.forward_interval * (1.0 + std::fabs(now))))
                use_central_differences(true);
            if (!stands_still(now)) {
                resets_ = 0;
                is_thorough_ = false;
                if (since_reset_ >= rules_.hessian_period) reset_hessian();
                return {};
            }
            found = Search::failed;
        } else if (told == Evaluation::undefined && alfa_ * step_norm_ > 1e-10 * (1.0 + x_norm_)) {
            longest_ = 0.1 * alfa_;  // only the derivatives are undefined there
            return {};
        } else {
            found = told == Evaluation::stopped ? Search::stopped : Search::undefined;
        }
    }
    return found == Search::stopped ? Outcome::stopped : recover(found);
}

// Where only a small part of a step was of use, the next one isn't to go much farther.
void SequentialSolver::adapt_reach(const double x[])
{
    double longest = 0.0;
    for (Integer j = 0; j < p_.n; ++j) longest = larger(longest, std::fabs(direction_[j]) / (1.0 + std::fabs(x[j])));
    if (!elastic_ || longest == 0.0) reach_ = 0.0;
    else if (alfa_ < 0.2) reach_ = 3.0 * alfa_ * longest;
    else if (alfa_ == 1.0 && reach_ > 0.0) reach_ = reach_ < 10.0 ? 4.0 * reach_ : 0.0;
}

// What can be done where no step is any better.
std::optional<Outcome> SequentialSolver::recover(Search found)
{
    if (!is_exact()) return use_central_differences(true), std::nullopt;
    const double reachable = functions_.uses_differences() ? 10.0 * rules_.forward_interval : 0.0;
    const bool is_near = feasible && optimality < 100.0 * std::max(rules_.optimality, reachable);
    if (functions_.uses_differences() && feasible && !is_partial_ && !restores_) {
        // Estimated derivatives can't be told from zero below this, nor a fall from the errors of the values.
        const double unsure = 10.0 * noise(merit_);
        if (optimality <= unsure / rules_.central_interval || (is_near && std::fabs(slope_) <= unsure))
            return Outcome::optimal;
    }
    if (is_partial_ && !std::exchange(is_thorough_, true)) return {};
    if (resets_ < 2 && nonlinear_ > 0) {
        ++resets_;
        reset_hessian();
        std::fill_n(weight_, p_.ncnln, 0.0);
        return {};
    }
    if (found == Search::undefined) return Outcome::undefined;
    if (crowded_ > 0) return Outcome::superbasic_limit;
    if (is_partial_) {
        exceeded = ExceededLimit::minor;
        return Outcome::too_many_iterations;
    }
    if (is_near) return Outcome::inexact;
    if (!feasible && restores_feasibility()) return {};
    if (found == Search::violating) return Outcome::violation_limit;
    return feasible ? Outcome::no_progress : Outcome::infeasible;
}

void SequentialSolver::use_central_differences(bool small_step)
{
    functions_.central = renews_ = true;
    still_ = 0;
    monitor_.central_differences(small_step);
}

Outcome SequentialSolver::run(double x[], FunctionValues& at)
{
    factor_ = rules_.elastic_weight;
    was_reset_ = nonlinear_ > 0;
    for (bool moves = false;;) {
        if (const auto outcome = linearise(x, at)) return *outcome;
        if (const auto outcome = judge(x, at, moves)) return *outcome;
        if (!moves) continue;
        if (const auto outcome = advance(x, at)) return *outcome;
    }
}

}  // namespace xel::optim::sparse
