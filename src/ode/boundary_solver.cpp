#include "ode/boundary_solver.hpp"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "ode/mesh_formulas.hpp"
#include "ode/system.hpp"

namespace xel::ode {

namespace {

class BoundarySolver {
public:
    struct Work {
        double* next_correction;
        double* scratch;      // a vector for each point
        double* densities;    // one for each interval
        double* last_errors;  // of the components
        double* values;       // two vectors
        Integer* additions;
    };
    BoundarySolver(BoundaryProblem& problem, MeshSolution& solution, TrapezoidalSystem& system, Work& work,
                   std::ptrdiff_t capacity, double tolerance, double errors[], bool has_failed, bool has_finer_mesh)
        : problem_(problem),
          n_(problem.n),
          at_(solution),
          system_(system),
          work_(work),
          capacity_(capacity),
          tolerance_(tolerance),
          errors_(errors),
          has_failed_(has_failed),
          has_finer_mesh_(has_finer_mesh)
    {
    }
    BoundaryOutcome run(double& parameter_step);
    // Whether Newton's method ended the run before any mesh had shown the solution. Later it is rounding errors that do
    // so, and a finer start would lead to a poorer solution.
    bool may_need_other_start(BoundaryOutcome outcome) const
    {
        return !has_seen_solution_ &&
               (outcome == BoundaryOutcome::no_convergence || outcome == BoundaryOutcome::stalled);
    }

private:
    enum class Next { solve_again, estimate, stop };

    double rough_tolerance() const;
    BoundaryOutcome approach_problem(double& step);
    BoundaryOutcome find_tangent();
    void follow_tangent(double change);
    bool leap_to_problem(double longest);

    bool find_correction(std::ptrdiff_t order, double correction[]) const;
    Next begin_corrections();
    void find_missing(double missing[]);
    void check_interval(std::ptrdiff_t k, double part, std::ptrdiff_t first, double missing[]);
    struct ErrorEstimate {
        double now, trusted;  // the largest of all components
    };
    ErrorEstimate estimate_errors();
    bool is_right_between_points();
    bool is_worth_a_term(double error);
    Next assess();
    Next lower_order_and_refine();
    void lower_order();
    Next begin_again();

    Next select_mesh();
    bool measure_densities();
    double distribute();
    bool find_density(double least, double most);
    Next divide_intervals(Integer parts);
    std::ptrdiff_t divide_ends(std::ptrdiff_t room);
    std::ptrdiff_t divide_long_intervals(std::ptrdiff_t room);
    Next insert_points(std::ptrdiff_t count);

    Next stop(BoundaryOutcome outcome)
    {
        outcome_ = outcome;
        return Next::stop;
    }
    // What Newton's method leaves is little beside the error of the formula, and needn't be less beside the tolerance.
    static constexpr double beside_error = 1e-3, beside_tolerance = 1e-4;
    double newton_tolerance(double wanted) const
    {
        return std::max({wanted, beside_tolerance * tolerance_, 10.0 * precision});
    }

    BoundaryProblem& problem_;
    const std::ptrdiff_t n_;
    MeshSolution& at_;
    TrapezoidalSystem& system_;
    Work& work_;  // for all runs: correction and next_correction may change places
    const std::ptrdiff_t capacity_;
    const double tolerance_;
    double* const errors_;
    const bool has_failed_;      // on a coarser mesh
    const bool has_finer_mesh_;  // to begin with, should this one fail

    BoundaryOutcome outcome_ = BoundaryOutcome::solved;
    DifferenceIncrement parameter_increment_{1.0};
    std::ptrdiff_t order_ = 0;  // terms of the correction in use
    double newton_tolerance_ = 0.0;

    static constexpr double three_digits = 1e-3;
    bool has_seen_solution_ = false;  // to three digits

    // The error before the last term, and how much of it may be left for another term to be worth its while.
    static constexpr double no_error_yet = largest_double, slowest_decrease = 0.8;
    double last_error_ = no_error_yet, slow_decrease_ = slowest_decrease;

    // The mesh is selected a few times in a row before the error is estimated: at the start, when the solution is rough
    // in any case, fewer times.
    static constexpr int most_selections = 5, selections_at_start = 2;
    int selections_ = most_selections - selections_at_start;
    std::ptrdiff_t refined_points_ = 1;  // when the last refinement began
    std::ptrdiff_t one_sided_ = 0;       // intervals at each end whose formulas were so then
    bool was_full_ = false;              // see begin_again
    bool has_missed_ = false;            // what happens between points, which more of them may miss again

    // The local error that the next mesh aims at: this part of the solution at the start, enough to see its shape, and
    // never more than most_target_.
    static constexpr double part_at_start = 0.07, no_bound = HUGE_VAL;
    double relative_target_ = part_at_start, most_target_ = no_bound;
    double density_ = 0.0, largest_y_ = 0.0;
};

// ---- From an easy problem to the one that is wanted ----

// Stores how the solution changes with the parameter in scratch.
BoundaryOutcome BoundarySolver::find_tangent()
{
    const std::ptrdiff_t last = at_.points - 1;
    double *const slopes = work_.next_correction, *const r = work_.scratch, *const conditions = r + last * n_;
    // The derivatives by the parameter of what function(values) returns.
    const auto difference = [&](double derivatives[], const double now[], auto function) {
        return parameter_increment_.differentiate(problem_.parameter, n_, now, work_.values, work_.values + n_,
                                                  derivatives, 1, function);
    };
    for (std::ptrdiff_t k = 0; k <= last; ++k) {
        const double x = at_.x[k], *const y = at_.y + k * n_;
        double* const change = slopes + k * n_;
        const auto f = [=, this](double values[]) { problem_.slopes(x, y, values); };
        if (!problem_.slope_change(x, y, change) && !difference(change, at_.slopes + k * n_, f))
            return BoundaryOutcome::no_differences;
    }
    const double *const ya = at_.y, *const yb = at_.y + last * n_;
    if (!problem_.condition_change(ya, yb, conditions)) {
        const auto g = [=, this](double values[]) { problem_.conditions(ya, yb, values); };
        g(errors_);
        if (!difference(conditions, errors_, g)) return BoundaryOutcome::no_differences;
    }

    for (std::ptrdiff_t k = 0; k < last; ++k)
        for (std::ptrdiff_t i = k * n_; i < (k + 1) * n_; ++i)
            r[i] = 0.5 * at_.length(k) * (slopes[i] + slopes[i + n_]);
    for (std::ptrdiff_t i = 0; i < n_; ++i) conditions[i] = -conditions[i];
    if (std::all_of(r, r + at_.points * n_, [](double element) { return element == 0.0; }))
        return BoundaryOutcome::no_dependence;
    system_.solve_linearised(r);
    return BoundaryOutcome::solved;
}

// The tolerance of a solution on the way from the easy problem, which only has to lead on: two digits of its size, or
// of 1 where that is less, unless the wanted solution may have larger errors. Without a digit its tangent may lead
// anywhere.
double BoundarySolver::rough_tolerance() const
{
    constexpr double two_digits = 0.01;
    const double size = largest_of(at_.points * n_, [this](std::ptrdiff_t i) { return at_.y[i]; });
    return size > 0.0 ? std::min(two_digits * size, std::max(two_digits, tolerance_)) : two_digits;
}

// Goes on from the last solution, which is in next_correction, as if the parameter changed by so much.
void BoundarySolver::follow_tangent(double change)
{
    const double *const tangent = work_.scratch, *const last_y = work_.next_correction;
    for (std::ptrdiff_t i = 0; i < at_.points * n_; ++i) at_.y[i] = last_y[i] + change * tangent[i];
    system_.forget_matrix();
}

// Where a way turns back, as when something ignites or snaps through, the solution past the turn lies much farther out,
// and Newton's method comes back to it from beyond. A change of the parameter by `longest` changes y by its size.
// Beside the turn the tangent may point either way, and two digits pass for a solution where there is none.
bool BoundarySolver::leap_to_problem(double longest)
{
    problem_.parameter = 1.0;
    for (const double sizes : {2.0, -2.0, 5.0, -5.0, 50.0, -50.0, 1e3, -1e3, 3e4, -3e4}) {
        follow_tangent(sizes * longest);
        if (system_.solve(std::min(newton_tolerance_, rough_tolerance())) == BoundaryOutcome::solved) return true;
    }
    std::copy_n(work_.next_correction, at_.points * n_, at_.y);
    return false;
}

// Solves roughly on the way to the problem that is wanted, and that one, too: a failure there also leads back. The step
// of the parameter grows while that is easy; where Newton's method fails, a tenth of it is tried from the last
// solution. Each goes only so far that y changes by no more than the size that it has had, or the way may go on from
// another solution. A way that has failed may have turned back; or the mesh was too coarse for it, so that a finer one
// comes first.
BoundaryOutcome BoundarySolver::approach_problem(double& step)
{
    constexpr int most_failures = 6;  // with 2 ordinary ways are lost; with more, those that lead nowhere take longer
    const double shortest = std::sqrt(precision);
    const std::ptrdiff_t size = at_.points * n_;
    double *const tangent = work_.scratch, *const last_y = work_.next_correction;
    double last_parameter = 0.0, change = 0.0, longest = 0.0, largest_y = 0.0;
    int failures = 0;
    problem_.parameter = 0.0;
    for (;;) {
        const BoundaryOutcome outcome = system_.solve(rough_tolerance());
        if (outcome == BoundaryOutcome::solved) {
            if (problem_.parameter == 1.0) return outcome;
            if (const BoundaryOutcome found = find_tangent(); found != BoundaryOutcome::solved) return found;
            if (system_.steps() <= 1) step *= 2.0;
            else step /= system_.steps() - 1;
            largest_y = std::max(largest_y, largest_of(size, [this](std::ptrdiff_t i) { return at_.y[i]; }));
            longest = largest_y / largest_of(size, [=](std::ptrdiff_t i) { return tangent[i]; });
            change = longest > shortest ? std::min(step, longest) : step;  // else y is 0 but for rounding errors
            last_parameter = problem_.parameter;
            std::copy_n(at_.y, size, last_y);
        } else if (problem_.parameter == 0.0 || ++failures > most_failures) {
            const bool may_leap = problem_.parameter > 0.0 && (has_failed_ || !has_finer_mesh_);
            if (may_leap && leap_to_problem(longest)) return BoundaryOutcome::solved;
            // It isn't rounding errors that keep two digits out of reach.
            return outcome == BoundaryOutcome::stalled ? BoundaryOutcome::no_convergence : outcome;
        } else {
            change = step = 0.1 * change;
        }
        if (step < shortest) return BoundaryOutcome::parameter_is_stuck;
        problem_.parameter = std::min(last_parameter + change, 1.0);
        change = problem_.parameter - last_parameter;
        follow_tangent(change);
    }
}

// ---- Corrections ----

// What the trapezoidal rule neglects in each interval, up to a term. False when the mesh has too few points for it.
bool BoundarySolver::find_correction(std::ptrdiff_t order, double correction[]) const
{
    const std::ptrdiff_t intervals = at_.points - 1, count = 2 * order + 2;
    if (order == 0) std::fill_n(correction, intervals * n_, 0.0);
    if (order == 0 || count > at_.points) return order == 0;
    const MeshFormula neglected = MeshFormula::truncation_moments(order);
    double d[MeshFormula::most_points], weights[MeshFormula::most_points];
    apply_at_midpoints(count, neglected.weights, at_.points, at_.x, n_, at_.slopes, correction, d, weights);
    for (std::ptrdiff_t k = 0; k < intervals; ++k)
        for (std::ptrdiff_t i = 0; i < n_; ++i) correction[k * n_ + i] *= at_.length(k);
    return true;
}

// Prepares for the first solution on a new mesh. Corrections from the last one carry its errors along, and where the
// equations are stiff they enlarge them: once the mesh was full, the plain rule comes first.
BoundarySolver::Next BoundarySolver::begin_corrections()
{
    system_.forget_matrix();
    last_error_ = no_error_yet;
    slow_decrease_ = slowest_decrease;
    if (was_full_) {
        order_ = 0;
        selections_ = most_selections;
    }
    if (order_ > 0)
        for (std::ptrdiff_t k = 0; k < at_.points; ++k) problem_.slopes(at_.x[k], at_.y + k * n_, at_.slopes + k * n_);
    find_correction(order_, at_.correction);
    return Next::solve_again;
}

// Stores what the correction of each interval is likely to lack: its next term. Near the ends of the mesh the formulas
// look to one side, and their terms may pass through 0 long before the correction is right. There the solution itself
// is checked as well.
void BoundarySolver::find_missing(double missing[])
{
    const std::ptrdiff_t last_interval = at_.points - 2;
    for (std::ptrdiff_t i = 0; i < (at_.points - 1) * n_; ++i)
        missing[i] = work_.next_correction[i] - at_.correction[i];
    for (std::ptrdiff_t k = 0; k < order_; ++k) {
        check_interval(k, 0.5, 0, missing);
        check_interval(last_interval - k, 0.5, at_.points - (2 * order_ + 2), missing);
    }
}

// The correction of interval k is the integral of a polynomial through the slopes at the points from `first` on. After
// a part of the interval it differs from the slope of its own integral by the error that the correction has there,
// which is 0 at both ends. missing[k] becomes what that adds up to, when this is more.
void BoundarySolver::check_interval(std::ptrdiff_t k, double part, std::ptrdiff_t first, double missing[])
{
    const double length = at_.length(k), way = part * length, inside = at_.x[k] + way;
    const double *const x = at_.x + first, *const slopes = at_.slopes + first * n_;
    const MeshFormula slope = MeshFormula::interpolation(2 * order_ + 2, x, inside, length);
    const MeshFormula neglected = MeshFormula::truncation_error(order_, x, at_.x[k] + 0.5 * way, way);
    double *const y = work_.values, *const f = work_.values + n_;
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        y[i] = at_.y[k * n_ + i] +
               way * (0.5 * (at_.slopes[k * n_ + i] + slope.apply(n_, i, slopes)) + neglected.apply(n_, i, slopes));
    problem_.slopes(inside, y, f);
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double found = length / (6.0 * part * (1.0 - part)) * (f[i] - slope.apply(n_, i, slopes));
        if (std::fabs(found) > std::fabs(missing[k * n_ + i])) missing[k * n_ + i] = found;
    }
}

// The step that Newton's method would take for the next term of the correction shows the error of the solution: of the
// formula, and of an iteration that stopped early.
BoundarySolver::ErrorEstimate BoundarySolver::estimate_errors()
{
    constexpr double trust = 0.2;  // terms may cancel once: an estimate counts for this part of the last one, at least
    const std::ptrdiff_t inner = (at_.points - 1) * n_;
    double* const e = work_.scratch;
    find_missing(e);
    std::fill_n(e + inner, n_, 0.0);
    for (std::ptrdiff_t i = 0; i < inner + n_; ++i) e[i] += system_.residual()[i];
    system_.solve_linearised(e);
    ErrorEstimate error{0.0, 0.0};
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double now = largest_of(at_.points, [=, this](std::ptrdiff_t k) { return e[k * n_ + i]; });
        errors_[i] = last_error_ < no_error_yet ? larger(now, trust * work_.last_errors[i]) : now;
        work_.last_errors[i] = now;
        error.now = larger(error.now, now);
        error.trusted = larger(error.trusted, errors_[i]);
    }
    return error;
}

// Whether the solution is right between the points as well. A few points may miss all that happens: a load on the
// middle of a beam, or a wave that is 0 at each of them. Whole periods are 0 in the middle of an interval, too, hence
// the second place in each. The estimates differ for ordinary solutions too, but not by so much.
bool BoundarySolver::is_right_between_points()
{
    constexpr double beyond_doubt = 10.0;
    constexpr std::ptrdiff_t few = 33;
    if (at_.points > few && !has_missed_) return true;
    double* const e = work_.scratch;
    std::fill_n(e, at_.points * n_, 0.0);
    for (std::ptrdiff_t k = 0; k < at_.points - 1; ++k)
        for (const double part : {0.5, 0.38})
            check_interval(k, part, std::clamp<std::ptrdiff_t>(k - order_, 0, at_.points - (2 * order_ + 2)), e);
    system_.solve_linearised(e);
    const bool is_right =
        largest_of(at_.points * n_, [=](std::ptrdiff_t i) { return e[i]; }) <= beyond_doubt * tolerance_;
    has_missed_ = has_missed_ || !is_right;
    return is_right;
}

// Whether the error still falls from term to term. Where it does so slowly, less of it may be left the next time.
bool BoundarySolver::is_worth_a_term(double error)
{
    const bool falls_fast = error <= 0.1 * last_error_;
    if (order_ + 1 >= most_corrections || (!falls_fast && error > slow_decrease_ * last_error_)) return false;
    if (!falls_fast) slow_decrease_ *= 0.5;
    return true;
}

BoundarySolver::Next BoundarySolver::assess()
{
    selections_ = most_selections;
    const ErrorEstimate error = estimate_errors();
    has_seen_solution_ = has_seen_solution_ || error.trusted <= three_digits * largest_y_;
    if (error.trusted <= tolerance_) {
        if (is_right_between_points()) return Next::stop;
        has_seen_solution_ = false;
        // In thirds, so that what was seen between the points isn't hidden by one that comes to lie there.
        const bool has_room = 3 * (at_.points - 1) < capacity_;
        return has_room ? divide_intervals(3) : stop(BoundaryOutcome::mesh_is_full);
    }
    if (!std::isfinite(error.now)) return stop(BoundaryOutcome::no_convergence);
    if (!is_worth_a_term(error.now)) return lower_order_and_refine();
    last_error_ = error.now;
    newton_tolerance_ = newton_tolerance(beside_error * error.now);
    std::swap(at_.correction, work_.next_correction);
    ++order_;
    return Next::solve_again;
}

void BoundarySolver::lower_order()
{
    std::copy_n(at_.correction, (at_.points - 1) * n_, work_.next_correction);
    find_correction(--order_, at_.correction);
}

BoundarySolver::Next BoundarySolver::lower_order_and_refine()
{
    if (outcome_ == BoundaryOutcome::stalled) return Next::stop;
    // What little room is left would hardly change the solution.
    if (at_.points > std::max(capacity_ - 16, 9 * capacity_ / 10)) return begin_again();
    constexpr double two_digits = 0.01;  // that a refinement is to gain
    newton_tolerance_ = newton_tolerance(beside_error * last_error_);
    most_target_ = std::min(two_digits * last_error_, largest_y_);
    relative_target_ = 1.0;
    selections_ = 0;
    refined_points_ = at_.points;
    one_sided_ = was_full_ ? 0 : order_;
    // Before the solution has three digits there may be a layer that the mesh hardly shows. What corrections lack would
    // spread the points; the plain rule's error gathers them there.
    const bool is_rough = last_error_ > three_digits * largest_y_;
    if (order_ > 0) lower_order();
    while (order_ > 0 && is_rough) lower_order();
    return select_mesh();
}

// Points that go where the formulas are wrong may fill the mesh and hardly improve the solution: a small error far from
// a peak can decide about its height. Then some of them are kept, and more are added where the solution's error arises.
BoundarySolver::Next BoundarySolver::begin_again()
{
    if (was_full_) return stop(BoundaryOutcome::mesh_is_full);
    was_full_ = true;
    if (order_ > 0) lower_order();
    if (!measure_densities()) return stop(BoundaryOutcome::mesh_is_full);
    // A point for each share. Half of them go by the number of intervals, or whole regions would lose their points.
    constexpr double shares = 100.0;
    const std::ptrdiff_t intervals = at_.points - 1;
    const double all = std::accumulate(work_.densities, work_.densities + intervals, 0.0);
    double share = 0.0;
    at_.points = 1;
    for (std::ptrdiff_t k = 0; k < intervals; ++k) {
        share += 0.5 * shares * (work_.densities[k] / all + 1.0 / static_cast<double>(intervals));
        if (share < 1.0 && k < intervals - 1) continue;
        share = 0.0;
        at_.x[at_.points] = at_.x[k + 1];
        for (std::ptrdiff_t i = 0; i < n_; ++i) at_.y[at_.points * n_ + i] = at_.y[(k + 1) * n_ + i];
        ++at_.points;
    }
    return begin_corrections();
}

// ---- The mesh ----

// How many points each interval deserves, but for a factor: the local error to the power that a finer mesh would show.
bool BoundarySolver::measure_densities()
{
    const double power = 1.0 / static_cast<double>(2 * order_ + 2);
    largest_y_ = largest_of((at_.points - 1) * n_, [this](std::ptrdiff_t i) { return at_.y[i]; });
    double* const missing = work_.scratch;
    find_missing(missing);
    if (was_full_) system_.apply_influence(missing);
    for (std::ptrdiff_t k = 0; k < at_.points - 1; ++k) {
        const double error = largest_of(n_, [=, this](std::ptrdiff_t i) { return missing[k * n_ + i]; });
        // Each interval is to add the same to the error of the solution, however short it is.
        work_.densities[k] = std::pow(was_full_ ? error : error / at_.length(k), power);
    }
    if (selections_ <= 1 || refined_points_ <= 1) {
        most_target_ = std::max(tolerance_, std::min(largest_y_ * relative_target_, most_target_));
        density_ = std::pow(most_target_, power);
    }
    return std::isfinite(density_) && all_finite(at_.points - 1, work_.densities);
}

// How many points are wanted in all; steep layers may ask for far more than there is room for.
double BoundarySolver::distribute()
{
    // An interval that deserves little more than one part stays whole: its halves would be far better than need be.
    constexpr double divisible = 0.33;
    double total = 0.0;
    for (std::ptrdiff_t k = 0; k < at_.points - 1; ++k) {
        const double wanted = std::max(std::trunc(work_.densities[k] / density_ - divisible), 0.0);
        work_.additions[k] = static_cast<Integer>(std::min(wanted, static_cast<double>(capacity_)));
        total += wanted;
    }
    return total;
}

// Looks for a target with which more than `least` points are wanted, and at most `most`. The wanted number falls with
// the target, though by jumps.
bool BoundarySolver::find_density(double least, double most)
{
    double low = density_, high = density_;
    for (int i = 0; i < 60 && distribute() <= least; ++i) density_ = low *= 0.5;
    for (int i = 0; i < 60 && distribute() > most; ++i) density_ = high *= 2.0;
    for (int i = 0; i < 40; ++i) {
        const double wanted = distribute();
        if (wanted > least && wanted <= most) return true;
        (wanted > 0.5 * most ? low : high) = density_;
        density_ = std::sqrt(low) * std::sqrt(high);
    }
    return false;
}

BoundarySolver::Next BoundarySolver::select_mesh()
{
    const auto points = static_cast<double>(at_.points);
    // While a layer is too thin for the mesh, errors are large everywhere, and many points at once would be wasted.
    constexpr std::ptrdiff_t most_at_once = 70;
    const std::ptrdiff_t room = std::min(capacity_ - at_.points, most_at_once);
    const bool may_halve = 2 * at_.points - 1 <= capacity_;
    // A few more points hardly change the solution, and aren't worth another one.
    const auto few = static_cast<double>(at_.points / 25);
    // How far the mesh may grow at once, in terms of its points, when the target gives way: less each time, so that a
    // target is met that leaves the points to the steepest intervals.
    constexpr double growths[] = {1.4, 1.3, 1.2, 1.1, 1.0};
    for (;; selections_ = 0, lower_order()) {
        ++selections_;
        if (!measure_densities()) return stop(BoundaryOutcome::no_convergence);
        for (std::size_t concessions = 0;;) {
            const double wanted = distribute(), new_points = points + wanted;
            if (wanted > few && room > 0) {
                if (wanted <= static_cast<double>(room)) return insert_points(static_cast<std::ptrdiff_t>(wanted));
                if (concessions < std::size(growths)) {
                    const double most = growths[concessions++] * points;
                    density_ *= new_points / std::min(most, points + static_cast<double>(room));
                    continue;
                }
            }
            const bool has_given_way = concessions > 0;
            // The growing limits may miss the targets that suit; and to halve all intervals instead would waste points.
            if (has_given_way && find_density(few, static_cast<double>(room)))
                return insert_points(static_cast<std::ptrdiff_t>(distribute()));
            if (refined_points_ == 1 && has_given_way && may_halve) return divide_intervals(2);
            if (at_.points > refined_points_) return Next::estimate;
            if (has_given_way) break;
            // So few points are wanted that no refinement could begin with them.
            density_ *= new_points / std::min(growths[concessions++] * points, static_cast<double>(capacity_));
        }
        if (order_ == 0) return may_halve ? divide_intervals(2) : begin_again();
    }
}

BoundarySolver::Next BoundarySolver::divide_intervals(Integer parts)
{
    std::fill_n(work_.additions, at_.points - 1, parts - 1);
    selections_ = 0;
    return insert_points((parts - 1) * (at_.points - 1));
}

// A selection with fewer terms hardly sees the error of one-sided formulas. So the intervals at both ends are divided
// whenever a refinement begins, as far as there is room, unless points go by their influence. Returns how many that
// adds.
std::ptrdiff_t BoundarySolver::divide_ends(std::ptrdiff_t room)
{
    std::ptrdiff_t added = 0;
    for (std::ptrdiff_t k = 0; k < one_sided_; ++k)
        for (const std::ptrdiff_t interval : {k, at_.points - 2 - k})
            if (work_.additions[interval] == 0 && added < room) {
                work_.additions[interval] = 1;
                ++added;
            }
    one_sided_ = 0;
    return added;
}

// Formulas that reach over neighbours of very different lengths are poor ones, and the error that they seem to have
// attracts points in vain. So no interval is to stay more than twice as long as the one beside it, as far as there is
// room. A much longer interval comes to that step by step, or its far end would get as many points as the near one.
// Returns how many that adds.
std::ptrdiff_t BoundarySolver::divide_long_intervals(std::ptrdiff_t room)
{
    constexpr double most_ratio = 2.0 + 1e-9;  // halves that rounding made unequal are halves
    constexpr double most_additions = 4.0;     // to one interval at once
    std::ptrdiff_t added = 0;
    const auto adapt = [&](std::ptrdiff_t k, std::ptrdiff_t beside) {
        const double part_beside = at_.length(beside) / (work_.additions[beside] + 1);
        const double needed = std::ceil(at_.length(k) / (most_ratio * part_beside)) - 1.0;
        const Integer more = static_cast<Integer>(std::min(needed, most_additions)) - work_.additions[k];
        if (more <= 0 || more > room - added) return;
        work_.additions[k] += more;
        added += more;
    };
    const std::ptrdiff_t last_interval = at_.points - 2;
    for (std::ptrdiff_t k = 1; k <= last_interval; ++k) adapt(k, k - 1);
    for (std::ptrdiff_t k = last_interval - 1; k >= 0; --k) adapt(k, k + 1);
    return added;
}

// Divides each interval evenly, and interpolates the solution.
BoundarySolver::Next BoundarySolver::insert_points(std::ptrdiff_t count)
{
    const std::ptrdiff_t last = at_.points - 1, values = 2 * order_ + 3;
    count += divide_ends(capacity_ - at_.points - count);
    count += divide_long_intervals(capacity_ - at_.points - count);
    double *const old_x = work_.densities, *const old_y = work_.scratch;
    std::copy_n(at_.x, at_.points, old_x);
    std::copy_n(at_.y, at_.points * n_, old_y);
    std::ptrdiff_t to = 1;
    for (std::ptrdiff_t k = 0; k < last; ++k) {
        const std::ptrdiff_t first = std::clamp<std::ptrdiff_t>(k - order_ - 1, 0, last + 1 - values);
        const double length = old_x[k + 1] - old_x[k];
        for (Integer part = 1; part <= work_.additions[k]; ++part, ++to) {
            at_.x[to] = old_x[k] + part * length / (work_.additions[k] + 1);
            const MeshFormula formula = MeshFormula::interpolation(values, old_x + first, at_.x[to], length);
            for (std::ptrdiff_t i = 0; i < n_; ++i) at_.y[to * n_ + i] = formula.apply(n_, i, old_y + first * n_);
        }
        at_.x[to] = old_x[k + 1];
        std::copy_n(old_y + (k + 1) * n_, n_, at_.y + to * n_);
        ++to;
    }
    at_.points += count;
    // A target for the local error that was chosen by the size of the solution follows that size as the solution takes
    // shape.
    constexpr double hardly = 1e-5;
    if (std::fabs(most_target_ - largest_y_ * relative_target_) < hardly * largest_y_) most_target_ = no_bound;

    return begin_corrections();
}

// ---- The whole ----

BoundaryOutcome BoundarySolver::run(double& parameter_step)
{
    const double range = at_.x[at_.points - 1] - at_.x[0];
    const double longest = largest_of(at_.points - 1, [this](std::ptrdiff_t k) { return at_.length(k); }) / range;
    newton_tolerance_ = newton_tolerance(0.1 * longest * longest);  // as the error of the trapezoidal rule
    begin_corrections();
    if (parameter_step > 0.0)
        if (const BoundaryOutcome outcome = approach_problem(parameter_step); outcome != BoundaryOutcome::solved)
            return outcome;

    for (Next next = Next::solve_again; next == Next::solve_again;) {
        const BoundaryOutcome outcome = system_.solve(newton_tolerance_);
        if (outcome != BoundaryOutcome::solved && outcome != BoundaryOutcome::stalled) return outcome;
        outcome_ = outcome;

        if (!find_correction(order_ + 1, work_.next_correction)) next = lower_order_and_refine();
        else next = selections_ < most_selections ? select_mesh() : Next::estimate;
        if (next == Next::estimate) next = assess();
    }
    return outcome_;
}

// Prepares the differences by the components: for the size that each has somewhere, or, where it is 0 all over, that of
// the others.
void choose_increments(const MeshSolution& at, std::ptrdiff_t n, DifferenceIncrement increments[])
{
    const double largest = largest_of(at.points * n, [&](std::ptrdiff_t i) { return at.y[i]; });
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double own = largest_of(at.points, [&](std::ptrdiff_t k) { return at.y[k * n + i]; });
        increments[i] = DifferenceIncrement(own > 0.0 ? own : largest > 0.0 ? largest : 1.0);
    }
}

// The smallest first mesh.
constexpr Integer few_points = 4;

// Halves all intervals; the approximation stays the same.
void halve_intervals(const CallersMesh& mesh, std::ptrdiff_t n)
{
    const auto halve = [&](double values[]) {
        for (std::ptrdiff_t k = mesh.points - 1; k > 0; --k) {
            values[2 * k] = values[k];
            values[2 * k - 1] = std::midpoint(values[k - 1], values[k]);
        }
    };
    halve(mesh.x);
    for (std::ptrdiff_t i = 0; i < n; ++i) halve(mesh.y + i * mesh.capacity);
    mesh.points = 2 * mesh.points - 1;
}

// Leaves the ends and two points between them.
void keep_few_points(const CallersMesh& mesh, std::ptrdiff_t n)
{
    constexpr std::ptrdiff_t intervals = few_points - 1;
    const auto keep = [last = std::ptrdiff_t{mesh.points} - 1](double values[]) {
        for (std::ptrdiff_t k = 1; k <= intervals; ++k) values[k] = values[(k * last + 1) / intervals];  // the nearest
    };
    keep(mesh.x);
    for (std::ptrdiff_t i = 0; i < n; ++i) keep(mesh.y + i * mesh.capacity);
    mesh.points = few_points;
}

// Takes a solution over to the mesh.
void interpolate(const MeshSolution& at, const CallersMesh& mesh, std::ptrdiff_t n)
{
    for (std::ptrdiff_t k = 0, left = 0; k < mesh.points; ++k) {
        while (at.x[left + 1] < mesh.x[k]) ++left;
        const double part = (mesh.x[k] - at.x[left]) / at.length(left);
        const double *const y = at.y + left * n, *const next_y = y + n;
        for (std::ptrdiff_t i = 0; i < n; ++i) mesh.y[i * mesh.capacity + k] = std::lerp(y[i], next_y[i], part);
    }
}

}  // namespace

BoundaryOutcome solve_boundary_problem(BoundaryProblem& problem, const CallersMesh& mesh, double tolerance,
                                       double errors[], double& parameter_step)
{
    const std::ptrdiff_t n = problem.n, capacity = mesh.capacity;
    MeshSolution at{};
    TrapezoidalSystem::Work newton;
    BoundarySolver::Work work;
    double *matrix, *scalars, *first_x;
    const WorkArrays memory(array(at.y, n, capacity), array(at.slopes, n, capacity), array(at.correction, n, capacity),
                            array(newton.residual, n, capacity), array(newton.step, n, capacity),
                            array(newton.next_step, n, capacity), array(newton.kept_y, n, capacity),
                            array(newton.values, 3 * n), array(newton.increments, n), array(newton.jacobian, 2 * n, n),
                            array(matrix, 6 * n, n * capacity), array(scalars, 2 * n, capacity),
                            array(work.next_correction, n, capacity), array(work.scratch, n, capacity),
                            array(work.densities, capacity), array(work.last_errors, n), array(work.values, 2 * n),
                            array(work.additions, capacity), array(at.x, capacity), array(first_x, capacity));
    if (!memory) return BoundaryOutcome::out_of_memory;

    const auto for_each_value = [&](auto body) {
        for (std::ptrdiff_t i = 0; i < n; ++i)
            for (std::ptrdiff_t k = 0; k < at.points; ++k) body(mesh.y[i * capacity + k], at.y[k * n + i]);
    };
    // The caller's arrays hold the first approximation until the last run ends. More points than these hardly help.
    const std::ptrdiff_t most_points = std::min<std::ptrdiff_t>(capacity, 500);
    bool has_failed = false;  // to see anything of the solution, from the last mesh
    // Begins on finer and finer meshes until one shows the solution.
    const auto solve = [&](double& step) {
        for (const double first_step = step;; halve_intervals(mesh, n)) {
            at.points = mesh.points;
            std::copy_n(mesh.x, at.points, at.x);
            for_each_value([](double callers, double& ours) { ours = callers; });
            choose_increments(at, n, newton.increments);
            TrapezoidalSystem system(problem, at, {n, matrix, scalars}, newton);
            const bool has_finer_mesh = 2 * std::ptrdiff_t{mesh.points} - 1 <= most_points;
            BoundarySolver solver(problem, at, system, work, capacity, tolerance, errors, has_failed, has_finer_mesh);
            step = first_step;
            const BoundaryOutcome outcome = solver.run(step);
            has_failed = solver.may_need_other_start(outcome);
            if (!has_failed || !has_finer_mesh) return outcome;
        }
    };

    const Integer first_points = mesh.points;
    std::copy_n(mesh.x, first_points, first_x);
    const double first_step = parameter_step;
    BoundaryOutcome outcome = solve(parameter_step);
    if (has_failed && first_points > few_points) {
        keep_few_points(mesh, n);
        parameter_step = first_step;
        outcome = solve(parameter_step);
        if (outcome == BoundaryOutcome::solved) {
            // What only the caller's points show, such as a load on a small part of a beam, is still to come.
            mesh.points = first_points;
            std::copy_n(first_x, first_points, mesh.x);
            interpolate(at, mesh, n);
            double no_step = 0.0;
            outcome = solve(no_step);
        }
    }
    std::copy_n(at.x, at.points, mesh.x);
    for_each_value([](double& callers, double ours) { callers = ours; });
    mesh.points = static_cast<Integer>(at.points);
    return outcome;
}

}  // namespace xel::ode
