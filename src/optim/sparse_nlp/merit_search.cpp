#include "optim/sparse_nlp/merit_search.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/smooth/sizes.hpp"
#include "optim/smooth/step_search.hpp"

namespace xel::optim::sparse {
namespace {

constexpr double sufficient = 1e-4;  // share of the promised fall that a step must bring
constexpr double shorter = 0.1;      // what is left of a step that led too far
constexpr double hidden = 10.0;      // what a step may promise, by the noise, that the search can't see

}  // namespace

MeritSearch::MeritSearch(WorkingProblem& problem, const LinearisedProgram& subproblem, const SearchRules& rules,
                         NonlinearMonitor& monitor)
    : merit(problem.p.ncnln),
      problem_(problem),
      p_(problem.p),
      sub_(subproblem),
      rules_(rules),
      monitor_(monitor),
      all_(std::ptrdiff_t{p_.n} + p_.m),
      memory_(array(direction, all_), array(point, all_), array(found.g, p_.nonln), array(found.c, p_.ncnln),
              array(found.jacobian, p_.jacobian_elements()), array(trial_.g, p_.nonln), array(trial_.c, p_.ncnln),
              array(trial_.jacobian, p_.jacobian_elements()), array(dy_, p_.ncnln), array(violation_, p_.ncnln),
              array(change_, p_.ncnln), array(linear_change_, p_.ncnln), array(slopes_, p_.ncnln))
{
}

// ---- The merit function along the step ----

double MeritSearch::objective(const double x[], double f) const
{
    const double linear = p_.iobj > 0 ? x[p_.n + p_.iobj - 1] * problem_.of_objective_row() : 0.0;
    return rules_.sign * (linear + (p_.nonln > 0 ? f : 0.0));
}

void MeritSearch::find_direction(const double x[], double infeasibility)
{
    for (std::ptrdiff_t j = 0; j < all_; ++j) direction[j] = sub_.x()[j] - x[j];
    // The multipliers of a program that wasn't solved to the end mislead.
    const bool is_solved = sub_.mark != LinearisedProgram::Mark::too_long;
    for (Integer i = 0; i < p_.ncnln; ++i) dy_[i] = is_solved ? sub_.multipliers()[i] - merit.y[i] : 0.0;
    x_norm = mean_size(all_, x);
    norm = mean_size(all_, direction);
    infeasibility_ = infeasibility;
    infeasibility_change_ = sub_.is_elastic ? sub_.violations.sum - infeasibility : 0.0;
}

double MeritSearch::merit_at(const double x[], const FunctionValues& at) const
{
    return objective(x, at.f) + merit.value(0.0, dy_, merit.e) + sub_.price() * infeasibility_;
}

void MeritSearch::choose_penalties(const double x[], const FunctionValues& at, double curvature)
{
    slope = dot(p_.n, sub_.gradient, direction) + sub_.price() * infeasibility_change_;
    for (Integer i = 0; i < p_.ncnln; ++i) linear_change_[i] = -direction[p_.n + i];
    p_.add_linear_terms(direction, linear_change_);
    // The change of the violations e would be -e, but for rounding errors, which large multipliers would magnify.
    std::copy_n(linear_change_, p_.ncnln, change_);
    problem_.add_jacobian_product(at, direction, 1.0, change_);
    if (p_.ncnln > 0) slope += merit.adapt_penalties(dy_, change_, slope, curvature);
    value_ = merit_at(x, at);
    f_ = at.f;
    measure_slopes(at, slopes_);
}

// The rounding errors of the merit function's values.
double MeritSearch::noise() const { return std::max(rules_.f_precision, precision) * (1.0 + std::fabs(value_)); }

void MeritSearch::move(const double x[], double part)
{
    // Only variables end on their bounds exactly. Large prices would magnify what that changes in the objective's row.
    for (std::ptrdiff_t j = 0; j < all_; ++j)
        point[j] = part == 1.0 && j < p_.n ? sub_.x()[j] : x[j] + part * direction[j];
    // The quadratic program leaves some a little beside them, where an infinite slope would be huge. Without nonlinear
    // rows the direction has been corrected, and leads there but for rounding errors.
    constexpr double last_digits = 1e-14;
    const bool may_be_steep = p_.ncnln == 0 && problem_.functions.has_steep_slopes();
    for (Integer j = 0; may_be_steep && j < p_.n; ++j)
        for (const double bound : {p_.bl[j], p_.bu[j]}) {
            const double left = bound - x[j] - part * direction[j];
            if (std::fabs(left) < last_digits * part * norm) point[j] = bound;
        }
    p_.keep_within_bounds(point, p_.n);
}

Evaluation MeritSearch::evaluate(double part, double& value, double& slope_there)
{
    const Evaluation answer = uses_slopes() ? problem_.evaluate_all(point, trial_) : problem_.evaluate(point, trial_);
    if (answer != Evaluation::done) return answer;
    problem_.find_rows(point, trial_, violation_);
    // A slack within its bounds goes along with its row, if that is, too, wherever the distance would cost. The slope
    // stays that of the step: near a bound it tells what is ahead.
    for (Integer i = 0; i < p_.ncnln; ++i) {
        const std::ptrdiff_t j = std::ptrdiff_t{p_.n} + i;
        const auto is_within = [&](double value) { return value > sub_.lower()[j] && value < sub_.upper()[j]; };
        const double row = violation_[i], slack = point[j];
        const bool goes_along = is_within(row) && is_within(slack) && merit.cost(i, part, dy_, row - slack) > 0.0;
        violation_[i] = goes_along ? 0.0 : row - slack;
    }
    value = objective(point, trial_.f) + merit.value(part, dy_, violation_) +
            sub_.price() * (infeasibility_ + part * infeasibility_change_);
    if (!uses_slopes()) return answer;
    slope_there = sub_.price() * infeasibility_change_ + objective(direction, 0.0);
    for (Integer j = 0; j < p_.nonln; ++j) slope_there += rules_.sign * trial_.g[j] * direction[j];
    std::copy_n(linear_change_, p_.ncnln, change_);
    problem_.add_jacobian_product(trial_, direction, 1.0, change_);
    slope_there += merit.slope(part, dy_, violation_, change_);
    return answer;
}

// size := the sum of the sizes of each nonlinear row's derivatives.
void MeritSearch::measure_slopes(const FunctionValues& at, double size[]) const
{
    std::fill_n(size, p_.ncnln, 0.0);
    p_.each_linear_term([&](Integer i, Integer, double factor) { size[i] += std::fabs(factor); });
    p_.each_derivative([&](Integer i, Integer, Integer element) { size[i] += std::fabs(at.jacobian[element]); });
}

// Whether a row is violated at the point found and has lost its slopes there, as the volume of a tin whose radius is 0.
// Where it had none at x either, nothing is lost: it may be one that can't hold. With care, the objective may not lose
// its slopes either: that of a box without a floor is 0 for any height.
bool MeritSearch::is_dead_end(const double x[], const FunctionValues& at)
{
    measure_slopes(found, change_);
    for (Integer i = 0; i < p_.ncnln; ++i)
        if (change_[i] < lost_slopes * slopes_[i] && p_.beyond(p_.n + i, violation_[i]) > rules_.feasibility)
            return true;
    if (is_on_plateau(x, at)) return true;
    return rules_.is_cautious && p_.iobj <= 0 &&
           absolute_sum(p_.nonln, found.g) < lost_slopes * absolute_sum(p_.n, sub_.gradient);
}

// Whether the step has thrown a variable far beyond its size, to where it has lost its effect on the objective. The
// minimum of a parabola is no such place: on the way there it falls by half of what its slope promises. An objective
// beyond its limit is left by whole steps.
bool MeritSearch::is_on_plateau(const double x[], const FunctionValues& at) const
{
    constexpr double lost_effect = 1e-3, nearly = 0.01;
    if (p_.ncnln > 0 || std::fabs(at.f) > unbounded()) return false;
    const double fall = objective(x, at.f) - objective(point, found.f), promised = -slope * length;
    if (std::fabs(fall - promised / 2.0) < nearly * promised) return false;
    for (Integer j = 0; j < p_.nonln; ++j)
        if (std::fabs(point[j] - x[j]) > size_from_one(x[j]) &&
            std::fabs(found.g[j]) < lost_effect * std::fabs(at.g[j]))
            return true;
    return false;
}

void MeritSearch::follow_multipliers(double y[]) const
{
    for (Integer i = 0; i < p_.ncnln; ++i) y[i] = merit.y[i] + length * dy_[i];
}

// ---- Limits ----

// How far the direction can be followed within the bounds; at least 1.
double MeritSearch::room(const double x[]) const
{
    double most = bounded_quotient(rules_.longest_step, norm);
    for (std::ptrdiff_t j = 0; j < all_ && most > 1.0; ++j) {
        const double rate = std::fabs(direction[j]);
        if (!(rate > rules_.smallest_pivot * norm)) continue;
        const double way = direction[j] <= 0.0 ? x[j] - sub_.lower()[j] : sub_.upper()[j] - x[j];
        if (way < most * rate) most = way / rate;
    }
    return most < 1.0 + negligible ? 1.0 : most;
}

// Below this, forward differences tell no slope.
double MeritSearch::shortest(const double x[]) const
{
    const double way = mean_size(p_.n, direction);
    if (!problem_.functions.uses_differences() || problem_.functions.central || way == 0.0) return 0.0;
    return rules_.forward_interval * (1.0 + mean_size(p_.n, x)) / way;
}

// ---- The search ----

// What a step gains may be lost in rounding errors. The search can't tell then, but the next conditions of optimality
// will. failed: the step does more harm than that.
MeritSearch::Ending MeritSearch::step_blindly(const double x[], double part)
{
    if (!(std::fabs(slope) * part < hidden * noise())) return Ending::failed;
    double value = 0.0, slope_there = 0.0;
    move(x, part);
    const Evaluation answer = evaluate(part, value, slope_there);
    if (answer == Evaluation::stopped) return Ending::stopped;
    if (answer == Evaluation::undefined || !(value - value_ <= noise()) || is_beyond_limit(trial_.f))
        return Ending::failed;
    std::swap(found, trial_);
    length = part;
    return Ending::found;
}

// Begins anew with shorter steps where the functions aren't defined.
MeritSearch::Ending MeritSearch::search(const double x[], double longest, double first)
{
    const double size = negligible * (1.0 + x_norm);
    double fastest = 0.0;
    for (std::ptrdiff_t j = 0; j < all_; ++j)
        fastest = std::max(fastest, std::fabs(direction[j]) / (negligible * (1.0 + std::fabs(x[j]))));
    for (bool has_restarted = false;;) {
        const double absolute = norm * longest > size ? size / norm : longest;
        StepSearch search{.uses_slopes = uses_slopes(),
                          .slope0 = (1.0 - sufficient) * slope,
                          .target_slope = (rules_.target_slope - sufficient) * std::fabs(slope),
                          .noise = noise(),
                          .longest = longest,
                          .shortest = shortest(x),
                          .absolute = absolute,
                          .relative = negligible,
                          .least = fastest * absolute > 1.0 ? 1.0 / fastest : absolute,
                          .most_values = 20};  // a first step may be a million times too long, and is halved each time
        Evaluation answer = Evaluation::done;
        double part = first;
        for (search.start(first); !search.done;) {
            part = search.step;
            double value = 0.0, slope_there = 0.0;
            move(x, part);
            answer = evaluate(part, value, slope_there);
            if (answer != Evaluation::done) break;
            // Where the parabola through a value has its minimum next to x, that only tells that the step is too long.
            const bool is_far = p_.ncnln == 0 && !search.uses_slopes && !search.moved &&
                              -slope * part * part <= 2.0 * search.absolute * (value - value_ - part * slope);
            const double change = is_far ? INFINITY : value - value_ - sufficient * part * slope;
            search.take(change, slope_there - sufficient * slope);
            if (!search.improved) continue;
            if (is_beyond_limit(trial_.f)) {
                // On a way down that is near the limit already, shorter steps would only come nearer and nearer.
                if (std::max(rules_.sign * trial_.f, 10.0 * rules_.sign * f_) < -unbounded()) return Ending::failed;
                answer = Evaluation::undefined;
                break;
            }
            std::swap(found, trial_);
        }
        if (answer == Evaluation::stopped) return Ending::stopped;
        if (answer == Evaluation::done) {
            if (search.ending == StepEnding::too_many_values) monitor_.search_gives_up(search.values);
            if (search.failed()) return Ending::failed;
            length = search.best_step;
            move(x, length);
            return Ending::found;
        }
        if (!std::exchange(has_restarted, true)) monitor_.search_restarts();
        // Callers may keep what belongs to the last point.
        answer = problem_.evaluate(x, trial_);
        if (answer != Evaluation::done) return answer == Evaluation::stopped ? Ending::stopped : Ending::undefined;
        longest = first = shorter * part;
    }
}

MeritSearch::Ending MeritSearch::run(const double x[], const FunctionValues& at, double most_violation, bool blindly)
{
    const double limit = bounded_quotient(rules_.step_limit * (1.0 + x_norm), norm);
    double longest = std::min(limit, 1.0), first = longest;
    // Beyond its limit the objective is so steep that only a whole step leads back.
    if (p_.ncnln == 0 && std::fabs(slope) * first <= unbounded())
        first = trial_within_reach(p_.nonln, x, direction, first);
    // A step that is only rounding errors tells no direction to go on in.
    if (p_.ncnln == 0 && norm > negligible * (1.0 + x_norm)) longest = std::min(limit, room(x));
    was_violating = was_at_dead_end = false;
    for (;;) {
        Ending ending = blindly ? step_blindly(x, first) : Ending::failed;
        if (ending == Ending::failed) ending = search(x, longest, first);
        if (ending != Ending::found) return ending;
        was_limited = length >= limit;
        problem_.find_rows(point, found, violation_);
        if (sub_.largest_violation(violation_) > most_violation) {
            was_violating = true;
        } else {
            // The derivatives may be undefined where the values aren't.
            const double f = found.f;
            const Evaluation derivatives = uses_slopes() ? Evaluation::done : problem_.evaluate_all(point, found);
            if (derivatives == Evaluation::stopped) return Ending::stopped;
            if (derivatives == Evaluation::done && is_repeated(f, found.f, rules_.f_precision)) {
                if (!is_dead_end(x, at)) return ending;
                was_at_dead_end = true;
            }
        }
        longest = first = shorter * length;
        if (!(longest * norm > negligible * (1.0 + x_norm))) return Ending::failed;
    }
}

}  // namespace xel::optim::sparse
