#include "optim/dense_nlp/sequential_program.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_nlp/model_hessian.hpp"
#include "optim/dense_nlp/sequential_report.hpp"
#include "optim/dense_qp/frame_change.hpp"
#include "optim/dense_qp/length.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {
namespace {

constexpr double most_infeasible_in_row = 7.0;  // subproblems: the way to a feasible point often leads across some
constexpr double few_errors = 10.0;             // of F's values: a smaller difference may be nothing else
constexpr double clearly_more = eps_033;        // than none, beside the whole

}  // namespace

SequentialProgram::SequentialProgram(SmoothProgram& program, WorkingSet& set, HessianFactor& r, Subproblem& subproblem,
                                     MeritFunction& merit, DerivativeCheck& check, const Xel_Optim_Options& options,
                                     FirstHessian first, const Monitors& monitors, const double start[])
    : program_(program),
      set_(set),
      r_(r),
      subproblem_(subproblem),
      step_(subproblem.step),
      merit_(merit),
      check_(check),
      differences_(check.differences),
      options_(options),
      first_(first),
      start_(start),
      returns_hessian_(options.hessian != 0 || program.callers != nullptr),
      tolerance_(std::sqrt(options.optim_tol)),
      search_(program, step_, merit, options),
      callers_monitors_(monitors),
      monitor_(monitors.major),
      minor_(monitors.minor),
      may_grow_(first == FirstHessian::guess),
      memory_(array(gradient_start_, set.n), array(y_, set.n), array(shift_, program.ncnlin()),
              array(remaining_, set.n), array(blamed_, returns_hessian_ ? set.n : 0, set.n))
{
}

NonlinearEnding SequentialProgram::run()
{
    const Integer first_traced = monitor_.debug_iter;
    if (first_traced > 0 && first_traced <= options_.max_iter) set_monitors(false);
    enter_gradient();
    for (;;) {
        if (const MayEnd ending = find_step()) return *ending;
        assess();
        begin_merit();
        const MayEnd verdict = judge_point(), ending = confirm(verdict);
        if (verdict && !ending) continue;
        report();
        if (ending) return *ending;

        if (++iterations == first_traced) set_monitors(true);
        limit_search();
        if (!search()) return NonlinearEnding::stopped;
        if (const MayEnd last = confirm(search_.failed() ? recover() : follow_step())) return *last;
    }
}

// Until the traces begin, the iterations are reported in one line, if at all.
void SequentialProgram::set_monitors(bool has_traces)
{
    const Monitor &major = callers_monitors_.major, &minor = callers_monitors_.minor;
    monitor_.print_level = has_traces ? major.print_level : major.prints_iterations() ? Xel_Iter : Xel_NoPrint;
    minor_.print_level = has_traces ? minor.print_level : Xel_NoPrint;
    monitor_.trace.on = minor_.trace.on = has_traces;
}

// ---- The step ----

MayEnd SequentialProgram::find_step()
{
    minor_of_step_ = 0;
    for (;;) {
        if (estimates_are_old_) {
            if (!estimate_unset(check_.groups, check_.at, differences_)) return NonlinearEnding::stopped;
            program_.combine();
            enter_gradient();
            estimates_are_old_ = false;
        }
        if (minor_.print_level != Xel_NoPrint && minor_.print_fun == nullptr)
            minor_.print<XM_QPNL_ucu_maj_itn_head>(iterations);
        if (!subproblem_.solve(merit_, minor_, monitor_.trace)) return NonlinearEnding::out_of_memory;
        minor_of_step_ += step_.iterations;
        minor_iterations += step_.iterations;
        events_.infeasible = !step_.feasible;

        // Forward differences do until their errors are as large as the gradient.
        if (!can_switch()) return std::nullopt;
        const double sizes = length(program_.ncnlin(), program_.constraints.values) + program_.size_of_f();
        if (!(length(set_.n, step_.hdx) <= bounded_quotient(sizes * options_.f_prec, differences_.largest)))
            return std::nullopt;
        switch_to_central();
    }
}

void SequentialProgram::switch_to_central()
{
    differences_.is_central = events_.central = estimates_are_old_ = true;
    if (monitor_.print_fun == nullptr && monitor_.prints_iterations() && minor_of_step_ > 0)
        monitor_.print<XM_QPNL_ucz_minor_itn_head>(minor_of_step_);
}

// The gradient, into the frame of the working set.
void SequentialProgram::enter_gradient()
{
    std::copy_n(program_.g, set_.n, subproblem_.gradient);
    set_.enter_frame(Columns::all, subproblem_.gradient);
}

// ---- How near the end is ----

// A constraint of the working set ought to be at its bound.
double SequentialProgram::violation(std::ptrdiff_t j, bool& counts) const
{
    const LinearConstraints& bounds = program_.linear;
    const double value = program_.value(j), tolerance = std::max(bounds.tolerance(j), program_.last_digits(j));
    const double least = j < bounds.count() ? tolerance : 0.0;
    const double to_lower = bounds.bl[j] - value, to_upper = bounds.bu[j] - value;
    const Integer is = set_.state[j];
    const double violation = bounds.has_lower(j) && !(to_lower <= least)  ? to_lower
                           : bounds.has_upper(j) && !(to_upper >= -least) ? to_upper
                           : is == state::free                            ? 0.0
                           : is == state::lower || is == state::below     ? to_lower
                                                                          : to_upper;
    counts = !(std::fabs(violation) <= tolerance);
    return violation;
}

void SequentialProgram::measure_violations()
{
    double squares = 0.0, largest = 0.0;
    std::ptrdiff_t worst = 0;
    now_.feasible = true;
    for (std::ptrdiff_t j = 0; j < program_.count(); ++j) {
        bool counts;
        const double size = violation(j, counts);
        if (std::fabs(size) > largest) {
            largest = std::fabs(size);
            worst = j;
        }
        squares += size * size;
        now_.feasible = now_.feasible && !counts;
    }
    now_.violation = std::sqrt(squares);
    monitor_.trace.line(1, "e04ucw:\nE04UCW - The maximum violation is %14.2e in constraint %1ld\n", largest,
                        worst + 1);
}

void SequentialProgram::assess()
{
    measure_violations();
    const Integer nz = set_.nz();
    std::copy_n(subproblem_.gradient, nz, remaining_);
    set_.leave_frame(Columns::z, remaining_);
    now_.gradient = program_.callers_length(remaining_, set_.kx, set_.n);
    now_.free_gradient = set_.nactiv > 0 ? program_.callers_length(program_.g, set_.kx, set_.nfree) : now_.gradient;
    now_.small_gradient = has_small_gradient();
    now_.small_step = last_move_ <= tolerance_;
    next_move_ = program_.largest_part(step_.dx);
}

// Whether what the working set leaves of the gradient is small beside F, or what general constraints take away from it.
bool SequentialProgram::has_small_gradient() const
{
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) {
        const double taken = set_.nactiv > 0 ? std::fabs(program_.g[j]) * program_.size(j) : 0.0;
        if (!(std::fabs(remaining_[j]) * program_.size(j) <= tolerance_ * larger(program_.size_of_f(), taken)))
            return false;
    }
    return true;
}

void SequentialProgram::report()
{
    const Events happened = std::exchange(events_, {.central = events_.central});
    if (!monitor_.prints_iterations()) return;
    Xel_Search_Report report;
    e04paz(&report);
    report.n = program_.n();
    report.nclin = program_.nclin();
    report.ncnlin = program_.ncnlin();
    report.iter = iterations;
    report.minor_iter = minor_of_step_;
    report.first_report = iterations == 0;
    report.step = search_.alfa;
    report.nf = search_.values + 1;
    report.merit = merit_start_.f;
    report.obj = program_.f;
    report.norm_gz = now_.gradient;
    report.norm_gf = now_.free_gradient;
    report.cond_hess = condition(r_, set_.n);
    report.cond_hz = condition(r_, set_.nz());
    report.cond_t = set_.nactiv > 0 ? bounded_quotient(set_.dtmax, set_.dtmin) : 0.0;
    report.conv_1 = now_.small_step;
    report.conv_2 = now_.small_gradient;
    report.conv_3 = report.feasible = now_.feasible;
    report.event_m = happened.update_skipped;
    report.event_i = happened.infeasible;
    report.event_c = happened.central;
    report.event_l = happened.step_limited;
    report.event_r = happened.reset;
    report.nz = set_.nz();
    report.bnd = set_.n - set_.nfree;
    report.lin = step_.linear;
    report.nactiv = set_.nactiv;
    report.x = program_.callers_x();
    report.state = set_.state;
    if (program_.nclin() > 0) report.ax = program_.callers_ax();
    if (program_.ncnlin() > 0) {
        report.nln = step_.nonlinear;
        report.violtn = now_.violation;
        report.penalty = merit_.penalty();
        report.conf = program_.constraints.values;
        ScaledSum violations;
        for (std::ptrdiff_t j = program_.linear.count(); j < program_.count(); ++j)
            violations.add(program_.violation(j));
        report.norm_nlc_viol = violations.norm();
    }
    if (set_.nactiv > 0) {
        copy(set_.nactiv, set_.diagonal_of_t(), y_);
        report.diag_t = y_;
    }
    report.diag_r = program_.comm->factor_diag;
    copy(set_.n, r_.diagonal(), report.diag_r);
    report_iteration(report, monitor_, minor_.print_level != Xel_NoPrint);
}

// ---- The verdicts ----

// Judges the point before a search.
MayEnd SequentialProgram::judge_point() const
{
    // Beside the value that a step to infinity has reached every gradient looks small.
    if (runs_away()) return NonlinearEnding::no_progress;
    if (is_converged()) return NonlinearEnding::optimal;
    if (has_negligible_step()) return NonlinearEnding::not_converged;
    if (seems_infeasible()) return NonlinearEnding::nonlinear_infeasible;
    if (stays_flat()) return NonlinearEnding::not_converged;
    if (iterations >= options_.max_iter) return NonlinearEnding::too_many_iterations;
    return std::nullopt;
}

// Whether the variable has come to a bound, or next to it, where F has no slope.
bool SequentialProgram::may_hide_fall(std::ptrdiff_t j) const
{
    constexpr double next_to_nothing = 1e-5;  // is left of its way from the start
    return program_.linear.room(j, program_.x) <= next_to_nothing * std::fabs(start_[j] - program_.x[j]) &&
           std::fabs(program_.g[j]) * program_.size(j) <= tolerance_ * program_.size_of_f();
}

// The ending, unless x can leave bounds that hide a fall of F. What counts by its square, as a height does, has no slope
// at 0. So before the run ends at a solution, such variables are tried a little of the way back to where they began: all
// of them at once, then one by one. It goes on from there if F is clearly lower.
MayEnd SequentialProgram::confirm(MayEnd ending)
{
    constexpr double little = 0.01;
    if (!ending || *ending > NonlinearEnding::not_converged) return ending;
    const Integer n = set_.n;
    double *const x = program_.x, *const at_bounds = y_, *const beside = gradient_start_;
    std::copy_n(x, n, at_bounds);
    std::ptrdiff_t hiding = 0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        beside[j] = may_hide_fall(j) ? x[j] + little * (start_[j] - x[j]) : x[j];
        hiding += beside[j] != x[j];
    }
    if (hiding == 0) return ending;
    constexpr std::ptrdiff_t all = -1;
    for (std::ptrdiff_t j = hiding > 1 ? all : 0; j < n; ++j) {
        if (j == all) std::copy_n(beside, n, x);
        else x[j] = beside[j];
        if (!std::equal(x, x + n, at_bounds) && program_.linear.rows_hold(x)) {
            double f;
            if (!program_.find_value(x, f)) return NonlinearEnding::stopped;
            const bool is_lower = is_finite(f) && f < program_.f - few_errors * search_.noise(program_.f);
            if (is_lower && nearby_constraints_hold()) return begin_here();
        }
        std::copy_n(at_bounds, n, x);
    }
    return ending;
}

// As well as at x, that is: within the tolerances alone F could fall again and again, and the run would never end.
bool SequentialProgram::nearby_constraints_hold() const
{
    const LinearConstraints& bounds = program_.linear;
    for (std::ptrdiff_t j = bounds.count(); j < program_.count(); ++j) {
        const double value = program_.constraints.nearby[j - bounds.count()];
        const double error = std::max(bounds.bl[j] - value, value - bounds.bu[j]);
        if (!(error <= std::max(std::fabs(program_.violation(j)), program_.last_digits(j)))) return false;
    }
    return true;
}

// Goes on from x, where the functions have just been evaluated, though no search has led there.
MayEnd SequentialProgram::begin_here()
{
    for (FunctionGroup* const group : check_.groups) std::copy_n(group->nearby, group->rows, group->values);
    if (!renew_derivatives()) return NonlinearEnding::stopped;
    program_.linear.multiply(program_.x, program_.ax);
    enter_gradient();
    last_move_ = std::numeric_limits<double>::infinity();  // as at the start
    // How large the effect is that the variables have now, only a model of the objective's own tells.
    Objective& objective = program_.objective;
    if (objective.model_period() > 0 && !objective.model_hessian(set_, r_)) return NonlinearEnding::out_of_memory;
    return std::nullopt;
}

// Tries to recover after a search that found no better point.
MayEnd SequentialProgram::recover()
{
    if (is_at_optimum()) return NonlinearEnding::not_converged;
    if (wants_central()) {
        if (search_.alfa > 0.0 && !accept()) return NonlinearEnding::stopped;
        switch_to_central();
        return ending_of(check_.find_intervals());  // the functions may curve far more here than at the start
    }
    if (!blames_model()) return ending_without_progress();
    if (!guess_again()) return NonlinearEnding::out_of_memory;
    return std::nullopt;
}

// Where the gradient isn't small, a model that curves too much may have made the step short.
bool SequentialProgram::has_negligible_step() const { return is_near() && next_move_ <= eps_08; }

bool SequentialProgram::seems_infeasible() const
{
    return (now_.small_step && !step_.feasible) || infeasible_in_row_ > most_infeasible_in_row;
}

// Far from the origin steps can go on for ever among points that differ by rounding errors.
bool SequentialProgram::stays_flat() const
{
    constexpr Integer hardly_by_chance = 3;
    return flat_in_row_ >= hardly_by_chance;
}

// A second time it is to blame only if F has changed since.
bool SequentialProgram::blames_model() const { return now_.feasible && !was_blamed_here(); }

bool SequentialProgram::was_blamed_here() const
{
    return std::fabs(program_.f - blamed_at_) <= few_errors * search_.noise(program_.f);
}

// Whether the step promises no more than errors: a model promises half of what its slope does, and the last digits of x
// change F as well, across the working set, too. No step at all tells nothing. A model that curves too much promises
// little anywhere: it has been to blame before this counts, or steps have been small for a while.
bool SequentialProgram::is_flat() const
{
    const double errors = std::max(search_.noise(merit_start_.f), program_.last_digits(program_.g));
    return next_move_ > 0.0 && 0.5 * std::fabs(merit_start_.slope) <= few_errors * errors;
}

NonlinearEnding SequentialProgram::ending_without_progress() const
{
    const bool flat = (was_flat_ && was_blamed_here()) || (now_.feasible && is_flat());
    return iterations >= options_.max_iter ? NonlinearEnding::too_many_iterations
         : is_near() || flat               ? NonlinearEnding::not_converged
         : !step_.feasible                 ? NonlinearEnding::nonlinear_infeasible
                                           : NonlinearEnding::no_progress;
}

// ---- The way along the step ----

void SequentialProgram::limit_search()
{
    const bool has_constraints = program_.ncnlin() > 0;
    search_.longest = 1.0;
    if (!has_constraints || search_.has_derivatives) {
        search_.longest = step_to_bounds(program_, step_, merit_, step_.feasible ? 1.0 : 0.0,
                                         bounded_quotient(options_.inf_step, step_.length), monitor_.trace);
        if (step_.feasible && search_.longest < 1.0 + clearly_more) search_.longest = 1.0;
    }
    search_.doubtful = has_constraints ? std::min(search_.longest, 1.0) : search_.longest;
    // Shorter steps than the displacements of forward differences compare errors.
    search_.shortest =
        can_switch() ? std::min(bounded_quotient(differences_.largest, step_.length), search_.longest) : 0.0;
    step_limit_ = bounded_quotient((1.0 + program_.xnorm) * options_.step_limit, step_.length);
    search_.first = whole_trial();
    if (!has_constraints) search_.first = trial_within_reach(set_.n, program_.x, step_.dx, search_.first);
    search_.trace = monitor_.trace;
}

void SequentialProgram::begin_merit()
{
    merit_start_ = merit_.begin(step_, set_.state, step_limit_ < 1.0, monitor_.trace);
    flat_in_row_ = now_.feasible && now_.small_step && is_flat() ? flat_in_row_ + 1 : 0;
    count_infeasible();
}

// Subproblems that can't be met count only while the constraints hold no better than wherever x was since the last one
// that could. The merit function is nothing but squares of violations then. Where steps promise to take away half of
// these, there may be as many as constraints: a duration that is far too short grows slowly.
void SequentialProgram::count_infeasible()
{
    constexpr double clearly_less = 0.97;  // towards a point where they can't hold, violations fall ever more slowly
    if (step_.feasible || now_.violation < clearly_less * nearest_) {
        nearest_ = now_.violation;
        infeasible_in_row_ = 0.0;
    } else {
        const bool helps = merit_start_.slope < -merit_start_.f;
        infeasible_in_row_ += helps ? std::min(most_infeasible_in_row / program_.ncnlin(), 1.0) : 1.0;
    }
}

// False when the caller wants to stop. What a first trial within reach gains may be lost in the errors of F: then the
// whole step is tried. Where the search may have failed by its differences, better ones come first.
bool SequentialProgram::search()
{
    if (!search_.run(merit_start_)) return false;
    if (search_.failed() && search_.alfa == 0.0 && search_.first < whole_trial()) {
        search_.first = whole_trial();
        if (!search_.run(merit_start_)) return false;
    }
    return !search_.failed() || now_.feasible || can_switch() || search_.settle(merit_start_);
}

MayEnd SequentialProgram::follow_step()
{
    if (!accept()) return NonlinearEnding::stopped;
    if (!renew_hessian()) return NonlinearEnding::out_of_memory;
    return std::nullopt;
}

// Takes the program to the point that the search has found.
bool SequentialProgram::accept()
{
    const Integer n = set_.n, ncnlin = program_.ncnlin();
    const double alfa = search_.alfa;
    program_.xnorm = length(n, program_.x);
    is_guess_ = false;
    last_length_ = alfa * step_.length;
    // The changes along the steps add up without the rounding errors of A x, by which a row would leave its bound.
    axpy(program_.nclin(), alfa, step_.change, program_.ax);
    last_move_ = alfa * next_move_;
    events_.step_limited = alfa > step_limit_;
    if (alfa >= 1.0) std::copy_n(step_.lambda + program_.linear.count(), ncnlin, merit_.u);

    if (!search_.has_derivatives) {
        if (!renew_derivatives()) return false;
        search_.measure_slopes(dot(n, program_.g, step_.dx), program_.constraints.jacobian, search_.change,
                               search_.lagrangian_slope);
    }
    std::copy_n(subproblem_.gradient, n, gradient_start_);
    enter_gradient();
    return true;
}

bool SequentialProgram::renew_derivatives()
{
    for (FunctionGroup* const group : check_.groups) {
        group->need_all();
        if (!group->evaluate_with_derivatives(program_.x, group->nearby)) return false;
        group->keep_derivatives();
        group->count_unset();
    }
    if (!estimate_unset(check_.groups, check_.at, differences_)) return false;
    estimates_are_old_ = false;
    program_.combine();
    return true;
}

// ---- The model ----

bool SequentialProgram::guess_again()
{
    if (returns_hessian_) {
        HessianFactor blamed = r_;
        blamed.r = {blamed_, set_.n};
        copy_region(whole_matrix, set_.n, set_.n, r_.r.first, r_.r.down, blamed_, set_.n);
        if (!leave_frame(set_.frame(), blamed, FactorOrder::natural)) return false;
    }
    is_guess_ = true;
    was_flat_ = is_flat();
    blamed_at_ = program_.f;
    guess_hessian(program_, set_, r_);
    may_grow_ = true;
    return true;
}

// Where the guess was of no use either, the model before it tells more.
bool SequentialProgram::return_hessian()
{
    if (!returns_hessian_) return true;
    if (!is_guess_) return leave_frame(set_.frame(), r_, FactorOrder::natural);
    copy_region(whole_matrix, set_.n, set_.n, blamed_, set_.n, r_.r.first, r_.r.down);
    return true;
}

bool SequentialProgram::renew_hessian()
{
    // Where the objective has a model of its own, that is good as long as the constraints are flat. The first step may
    // give an effect to parameters that had none; how large it is, only that model tells.
    const Integer period = program_.objective.model_period();
    const bool takes_own = period > 0 && step_.nonlinear == 0 &&
                           (iterations % period == 0 || (iterations == 1 && measure(r_).lacks_effects()));
    if (!takes_own) update_hessian();
    if (takes_own || (period > 0 && measure(r_).is_ill_conditioned()))
        if (!program_.objective.model_hessian(set_, r_)) return false;
    const FactorSize size = measure(r_);
    events_.reset = size.is_ill_conditioned();
    if (!events_.reset) return true;
    monitor_.trace.line(1, "e04ucz:\nRFROBN = %14.6e  DRMAX = %14.6e  DRMIN = %14.6e\nCOND = %14.6e  RCNDBD = %14.6e\n",
                        r_.size(), size.largest, size.smallest, size.condition, size.limit);
    restart(r_, set_, program_.objective.residuals() > 0, false);
    return true;
}

// The model learns from a step along which the Lagrangian curves enough (is_enough). Where it doesn't, what the model
// expects is mixed in (damps), or other multipliers make up for it (raise_curvature), or the update is skipped.
void SequentialProgram::update_hessian()
{
    const Integer ncnlin = program_.ncnlin();
    const double alfa = search_.alfa, least = Step::least_part * step_.curvature;
    const double slope_start =
        step_.slope - dot(ncnlin, step_.change + program_.nclin(), step_.lambda + program_.linear.count());
    double curvature = search_.lagrangian_slope - slope_start;
    std::fill_n(shift_, ncnlin, 0.0);
    // A search goes on until there is enough. Where it may not, what there is counts, if nonlinear constraints have no
    // part in it. Where there are such constraints, multipliers that make up for it may have to be huge: so the model
    // does.
    const bool is_cut = search_.longest <= 1.0 && step_.nonlinear == 0;
    const bool is_enough = curvature >= (is_cut ? clearly_more * step_.curvature : least);
    const bool damps = !is_enough && ncnlin > 0 && curvature < alfa * least;
    events_.update_skipped = !(is_enough || damps || raise_curvature(curvature, least)) || !(step_.curvature > 0.0);
    if (events_.update_skipped) return;
    find_change_of_gradient();
    learn(damps ? damp(curvature) : curvature);
}

// y := that of the Lagrangian's gradient, with the same multipliers at both ends.
void SequentialProgram::find_change_of_gradient()
{
    const Integer n = set_.n, ncnlin = program_.ncnlin();
    const double* const lambda = step_.lambda + program_.linear.count();
    std::fill_n(y_, n, 0.0);
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i) {
        axpy(n, lambda[i] - shift_[i] * merit_.e_start[i], subproblem_.row(i), y_);
        axpy(n, shift_[i] * merit_.e[i] - lambda[i], &program_.constraints.jacobian(i, 0), y_);
    }
    set_.enter_frame(Columns::all, y_);
    axpy(n, 1.0, subproblem_.gradient, y_);
    axpy(n, -1.0, gradient_start_, y_);
}

// The update of Broyden, Fletcher, Goldfarb and Shanno, on the factor.
void SequentialProgram::learn(double curvature)
{
    const double far_less = first_ == FirstHessian::identity ? Step::least_part : 0.5;  // than the model's
    const Integer n = set_.n;
    const double alfa = search_.alfa;
    const double of_model = std::sqrt(step_.curvature), of_lagrangian = std::sqrt(alfa * curvature);
    const double ratio = of_lagrangian / (of_model * alfa);
    // A first guess that curves too little does so along all variables. One that curves far too much shrinks as a
    // whole, but not at once: the first step may have been an odd one.
    const bool rescales = may_grow_ ? ratio > 1.0 : ratio * ratio <= far_less;
    const double factor = rescales ? ratio : 1.0;
    may_grow_ = false;
    divide(n, of_lagrangian, y_);
    axpy(n, -factor / of_model, step_.hdx, y_);
    double* const direction = gradient_start_;
    copy_scaled(n, 1.0 / of_model, step_.rdx, direction);
    if (rescales)
        for (std::ptrdiff_t i = 0; i < n; ++i) scale(n - i, factor, &r_.r(i, i));
    r_.add_product(direction, y_);
}

// Mixes into y what the model expects of it (M. J. D. Powell, A fast algorithm for nonlinearly constrained optimization
// calculations, 1978). Returns the curvature that it has then.
double SequentialProgram::damp(double curvature)
{
    const double expected = search_.alfa * step_.curvature, enough = Step::least_part * expected;
    const double part = (expected - enough) / (expected - curvature);
    scale(set_.n, part, y_);
    axpy(set_.n, (1.0 - part) * search_.alfa, step_.hdx, y_);
    return enough;
}

// Raises the curvature by other multipliers, with which the constraints add as much as is missing.
bool SequentialProgram::raise_curvature(double& curvature, double least)
{
    const Integer ncnlin = program_.ncnlin();
    const double missing = least - curvature, *const change_start = step_.change + program_.nclin();
    for (std::ptrdiff_t i = 0; i < ncnlin; ++i)
        shift_[i] = std::max(search_.change[i] * merit_.e[i] - change_start[i] * merit_.e_start[i], 0.0);
    const double size = length(ncnlin, shift_), largest = extremes(ncnlin, shift_).largest;
    const auto [needed, failed] = safe_quotient(largest * missing, size * size);
    if (failed || !(needed < MeritFunction::limit)) return false;
    scale(ncnlin, missing / (size * size), shift_);
    curvature = least;
    return true;
}

}  // namespace xel::optim
