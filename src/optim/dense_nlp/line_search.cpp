#include "optim/dense_nlp/line_search.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/tolerances.hpp"

namespace xel::optim {

double step_to_bounds(const SmoothProgram& program, const Step& step, const MeritFunction& merit, double shortest,
                      double longest, const Trace& trace)
{
    const LinearConstraints& bounds = program.linear;
    const std::ptrdiff_t linear = bounds.count();
    double alfa = longest;
    trace.line(3, "e04udt:\n     J            RES              P           ALFA\n");
    for (std::ptrdiff_t j = 0; j < program.count() && alfa > shortest; ++j) {
        const bool is_slack = j >= linear;
        const double value = is_slack ? merit.s[j - linear] : program.value(j);
        const double change = is_slack ? merit.ds[j - linear] : bounds.value(j, step.dx, step.change);
        const double length = j < bounds.n || is_slack ? 1.0 : 1.0 + bounds.anorm[j - bounds.n];
        const double speed = std::fabs(change);
        const bool is_bounded = change > 0.0 ? bounds.has_upper(j) : bounds.has_lower(j);
        const bool approaches = is_bounded && speed > eps_09 * length * step.length;
        const double distance = !approaches ? -1.0 : change > 0.0 ? bounds.bu[j] - value : value - bounds.bl[j];
        // From the bound itself only errors of the step lead on, which a long one magnifies: up to the tolerance.
        const double room = distance > 0.0 ? distance : bounds.featol[j];
        if (approaches && room < alfa * speed) alfa = room / speed;
        trace.line(3, "%6ld%15.5e%15.5e%15.5e\n", j + 1, distance, change, alfa);
    }
    alfa = std::max(alfa, shortest);
    if (alfa >= longest) trace.line(1, "E04UDT   No finite step.\nALFA = %14.6e\n", alfa);
    return alfa;
}

LineSearch::LineSearch(SmoothProgram& program, const Step& step, MeritFunction& merit, const Xel_Optim_Options& options)
    : has_derivatives(options.obj_deriv && (options.con_deriv || program.ncnlin() == 0)),
      program_(program),
      step_(step),
      merit_(merit),
      options_(options),
      memory_(array(x_start, program.n()), array(change, program.ncnlin()), array(g_, program.n()),
              array(change_, program.ncnlin()))
{
}

bool LineSearch::run(MeritFunction::Value start)
{
    const Integer n = program_.n(), ncnlin = program_.ncnlin();
    const double *const lambda = step_.lambda + program_.linear.count(), *const change_start =
                                                                             step_.change + program_.nclin();
    std::copy_n(program_.x, n, x_start);
    lagrangian_slope_start_ = step_.slope - dot(ncnlin, change_start, lambda);
    curvature_ = 0.0;
    program_.constraints.need_all();

    StepSearch search = new_search(start);
    for (search.start(first); !search.done;) {
        const double at = search.step;
        Trial trial;
        if (!evaluate(at, trial)) return false;
        if (has_derivatives && ncnlin > 0) limit_step(at, trial);
        search.longest = longest;
        // Less the fair part of the fall that a step must bring.
        const double fair = fair_part * start.slope;
        // Infinite values don't count: from there the step has to come back first.
        if (!is_finite(trial.merit)) ++search.most_values;
        // Short of a dead end where F is higher any better step will do: closer ones would lead there all the same.
        if (trial.is_dead_end && trial.f > program_.f) search.target_slope = HUGE_VAL;
        search.take(trial.merit - start.f - fair * at, trial.merit_slope - fair);
        if (search.improved) keep(trial);
    }
    values += search.values;
    ending = search.ending;
    alfa = search.best_step;
    if (!search.improved) {
        move(alfa);
        merit_.move(alfa, program_.constraints.values);
    }
    trace.line(1, "E04UCR - INFORM = %1ld\n", static_cast<Integer>(ending));
    return true;
}

void LineSearch::move(double at)
{
    std::copy_n(x_start, program_.n(), program_.x);
    axpy(program_.n(), at, step_.dx, program_.x);
    program_.linear.keep_within(program_.x);
}

bool LineSearch::settle(MeritFunction::Value start)
{
    Trial trial;
    if (!evaluate(1.0, trial)) return false;
    ++values;
    if (helps(trial, start)) {
        keep(trial);
        alfa = 1.0;
        ending = StepEnding::improved;
    } else {
        move(0.0);
        merit_.move(0.0, program_.constraints.values);
    }
    return true;
}

// Nonlinear constraints that don't hold come first: beside them F may be so steep that no part of the step lowers the
// merit function, or that may be flat but for rounding errors. Without these, x may miss a bound that it belongs to: to
// go there costs next to nothing.
bool LineSearch::helps(const Trial& trial, MeritFunction::Value start) const
{
    const Integer ncnlin = program_.ncnlin();
    if (ncnlin == 0) return trial.f - start.f <= std::sqrt(options_.optim_tol) * program_.size_of_f();
    return is_finite(trial.merit) && length(ncnlin, merit_.e) < length(ncnlin, merit_.e_start);
}

StepSearch LineSearch::new_search(MeritFunction::Value start) const
{
    StepSearch search{.uses_slopes = has_derivatives};
    search.traces = trace.has(4);
    search.slope0 = (1.0 - fair_part) * start.slope;
    search.target_slope = (fair_part - options_.linesearch_tol) * start.slope;
    search.noise = noise(start.f);
    search.longest = longest;
    search.shortest = shortest;
    search.most_values = has_derivatives ? 10 : 15;

    // Points as far apart as x is known in general; the smallest steps still change some variable. With exact
    // derivatives these may matter to their last digits, far from the origin above all.
    const double spacing = eps_08 * (1.0 + program_.xnorm), finest = has_derivatives ? 16.0 * precision : eps_08;
    // The full step is always one of them where it may bring nonlinear constraints to their bounds.
    search.relative = eps_08;
    search.absolute =
        std::min({bounded_quotient(spacing, step_.length), longest, program_.ncnlin() > 0 ? 1.0 : longest});
    double fastest = 0.0;
    for (std::ptrdiff_t j = 0; j < program_.n(); ++j)
        if (program_.x[j] != 0.0) fastest = std::max(fastest, std::fabs(step_.dx[j] / program_.x[j]) / finest);
    search.least = fastest * search.absolute > 1.0 ? 1.0 / fastest : search.absolute;
    return search;
}

bool LineSearch::evaluate(double at, Trial& trial)
{
    const Integer n = program_.n();
    Objective& objective = program_.objective;
    NonlinearConstraints& constraints = program_.constraints;
    const auto evaluate_group = [&](FunctionGroup& group) {
        return has_derivatives ? group.evaluate_with_derivatives(program_.x, group.nearby)
                               : group.evaluate(program_.x, group.nearby);
    };
    move(at);
    if (!evaluate_group(constraints) || !evaluate_group(objective)) return false;

    merit_.move(at, constraints.nearby);
    trial.f = objective.value(objective.nearby);
    trial.merit = merit_.value(trial.f);
    trial.merit_slope = trial.lagrangian_slope = 0.0;
    if (!has_derivatives) return true;
    objective.gradient(objective.nearby, objective.given, g_);
    const double slope = dot(n, g_, step_.dx);
    measure_slopes(slope, constraints.given, change_, trial.lagrangian_slope);
    trial.merit_slope = merit_.slope(at, slope, change_);
    trial.is_dead_end = is_dead_end(trial.f);
    if (trial.is_dead_end) trial.merit = HUGE_VAL;
    return true;
}

// Whether F is higher at the trial point, or a constraint violated, and no slope leads back. Either a variable that has
// become 0 is to blame and has no more effect on it, as the radius of a circle that has to enclose something; or a
// constraint has lost all its slopes, as the volume of a tin does with its radius. One that had none before may still
// get one further on. F may have to rise for the constraints. Then a variable is to blame that explains all of this, as
// a factor of a product does, or has a larger part in it than in what they gain by their multipliers: the farthest
// point of an ellipse lies on one axis, the nearest on the other.
bool LineSearch::is_dead_end(double f) const
{
    const NonlinearConstraints& constraints = program_.constraints;
    const LinearConstraints& bounds = program_.linear;
    // slope(j): before the step, of what shouldn't have risen.
    const auto has_lost_variable = [&](const auto& slope, const double now[]) {
        for (std::ptrdiff_t j = 0; j < program_.n(); ++j)
            if (program_.x[j] == 0.0 && now[j] == 0.0 && slope(j) * x_start[j] < 0.0) return true;
        return false;
    };
    const double rise = f - program_.f, *const lambda = step_.lambda + bounds.count();
    double gain = 0.0;
    for (std::ptrdiff_t i = 0; i < program_.ncnlin(); ++i)
        gain += lambda[i] * (constraints.nearby[i] - constraints.values[i]);
    const auto slope_of_excess = [&](std::ptrdiff_t j) {
        if (gain <= 0.0 || program_.g[j] * x_start[j] <= -rise) return program_.g[j];
        return gain * program_.g[j] - rise * dot(program_.ncnlin(), lambda, column(constraints.jacobian, 0, j));
    };
    if (program_.ncnlin() > 0 && rise > 0.0 && has_lost_variable(slope_of_excess, g_)) return true;
    for (std::ptrdiff_t i = 0; i < program_.ncnlin(); ++i) {
        const std::ptrdiff_t j = bounds.count() + i;
        const double value = constraints.nearby[i], tolerance = bounds.tolerance(j);
        const bool is_low = bounds.has_lower(j) && value < bounds.bl[j] - tolerance;
        const bool is_high = bounds.has_upper(j) && value > bounds.bu[j] + tolerance;
        if (!is_low && !is_high) continue;
        const double *const before = &constraints.jacobian(i, 0), *const now = &constraints.given(i, 0);
        const bool has_lost_slopes = norm(program_.n(), now) == 0.0 && norm(program_.n(), before) != 0.0;
        const auto slope = [&](std::ptrdiff_t k) { return is_low ? -before[k] : before[k]; };
        if (has_lost_slopes || has_lost_variable(slope, now)) return true;
    }
    return false;
}

void LineSearch::measure_slopes(double slope, const MatrixView<const double>& jacobian, double new_change[],
                                double& lagrangian) const
{
    const Integer n = program_.n(), ncnlin = program_.ncnlin();
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) new_change[i] = dot(n, &jacobian(i, 0), step_.dx);
    lagrangian = slope - dot(ncnlin, new_change, step_.lambda + program_.linear.count());
}

// A step longer than 1 is taken only as long as the Lagrangian curves too little along it, and other multipliers can't
// make up for that.
void LineSearch::limit_step(double at, const Trial& trial)
{
    if (at < doubtful || at >= longest) return;
    const Integer ncnlin = program_.ncnlin();
    const double there = dot(ncnlin, merit_.e, change_),
                 at_start = dot(ncnlin, merit_.e_start, step_.change + program_.nclin());
    trace.line(1, "e04ucr:\nCSJDX = %14.6e  CS1JDX = %14.6e  CURVLF = %14.6e\n", there, at_start, curvature_);
    curvature_ = trial.lagrangian_slope - lagrangian_slope_start_;
    const double missing = Step::least_part * step_.curvature - curvature_;
    if (std::fabs(there - at_start) * MeritFunction::limit < missing) doubtful = std::min(2.0 * at, longest);
    else longest = at;
    trace.line(1, "ALFBND = %14.6e  ALFA = %14.6e  ALFMAX = %14.6e\n", doubtful, at, longest);
}

void LineSearch::keep(const Trial& trial)
{
    program_.f = trial.f;
    for (FunctionGroup* const group :
         {static_cast<FunctionGroup*>(&program_.objective), static_cast<FunctionGroup*>(&program_.constraints)}) {
        std::copy_n(group->nearby, group->rows, group->values);
        if (has_derivatives) group->keep_derivatives();
    }
    if (!has_derivatives) return;
    std::copy_n(g_, program_.n(), program_.g);
    std::copy_n(change_, program_.ncnlin(), change);
    lagrangian_slope = trial.lagrangian_slope;
}

}  // namespace xel::optim
