/*
 * Solves a dense nonlinear program, or a sum of squares, from the checks of its arguments to the
 * final report. solve() builds a Run, whose prepare() finds a point that meets the linear
 * constraints, evaluates the functions and moves away from starts that show no way on. run() then
 * goes on in the caller's units, or hands point and working set to a second Run in other units.
 * Either way start_model() sets up the Hessian's factor and the working set before iterate()
 * leaves the steps to SequentialProgram. The arrays in options_ (state, h, lambda) bring in a warm
 * start and take out the result.
 */
#include "optim/dense_nlp/nonlinear_solver.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "frame/finite.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_nlp/check_report.hpp"
#include "optim/dense_nlp/derivative_check.hpp"
#include "optim/dense_nlp/model_hessian.hpp"
#include "optim/dense_nlp/sequential_program.hpp"
#include "optim/dense_nlp/variable_units.hpp"
#include "optim/dense_qp/early_warning.hpp"
#include "optim/dense_qp/frame_change.hpp"
#include "optim/dense_qp/solution_report.hpp"
#include "optim/dense_qp/starting_set.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "optim/options/bounds.hpp"
#include "optim/smooth/callers_report.hpp"
#include "optim/smooth/inner_start.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {
namespace {

Xel_EndState end_state(NonlinearEnding ending)
{
    // Indexed by the value of the ending, so the entries have to keep the order of NonlinearEnding
    // up to no_progress. Endings beyond that aren't looked up.
    constexpr Xel_EndState states[] = {Xel_Optimal,       Xel_Not_Converged,  Xel_Infeasible,     Xel_Infeasible,
                                       Xel_Too_Many_Iter, Xel_EndStateNotSet, Xel_Not_Kuhn_Tucker};
    return ending <= NonlinearEnding::no_progress ? states[static_cast<Integer>(ending)] : Xel_EndStateNotSet;
}

// Where x isn't to be put on bounds that are only near: they may meet in a corner.
constexpr double no_crash_tol = 0.0;

// A run by its stages.
class Run {
public:
    Run(const NonlinearArguments& given, Objective& objective, NonlinearConstraints& constraints,
        SolverCall<Xel_Optim_Options>& call, const Report& warnings, const CallersView* callers = nullptr);
    // factor_diag points into memory_, which goes with this object. A second Run in other units
    // sets the pointer to its own array, and clears it likewise.
    ~Run() { call_.comm->factor_diag = nullptr; }
    explicit operator bool() const
    {
        // The constructor can't return a failure, so whoever builds a Run has to ask this before
        // using it.
        return memory_ && set_ && merit_ && subproblem_ && record_ && program_.objective && program_.constraints;
    }

    NonlinearEnding run();
    void print_outcome(NonlinearEnding ending) const;

private:
    void set_tolerances();
    void set_intervals();
    MayEnd prepare();
    NonlinearEnding iterate_in(const Units& units);
    MayEnd check_derivatives(Xel_GradCheck kind);
    void report_derivatives(bool wrong);
    MayEnd find_feasible_point(double crash_tol);
    void put_on_bounds();
    bool has_moved() const;
    MayEnd return_to_start();
    bool has_values() const;
    bool is_in_corner() const;
    bool can_fall() const;
    bool is_stuck() const;
    MayEnd leave_corner(bool even_for_same);
    MayEnd start_model();
    void choose_nonlinear_constraints();
    std::ptrdiff_t nearest_constraint() const;
    NonlinearEnding iterate();
    void report_solution(NonlinearEnding ending, const SequentialProgram& method);

    bool starts_warm() const { return options_.start == Xel_Warm; }
    // A warm start has its factor in options_.h, and an objective with a model period other than 0
    // supplies a model of its own. Only what is left needs a guess.
    bool guesses_hessian() const { return !starts_warm() && program_.objective.model_period() == 0; }
    // True in the second Run that iterate_in builds, which is given a view of the caller's
    // program.
    bool has_own_units() const { return program_.callers != nullptr; }
    bool prints() const { return options_.print_fun == nullptr; }

    SolverCall<Xel_Optim_Options>& call_;
    Xel_Optim_Options& options_;
    Monitor monitor_, minor_monitor_;

    double *jacobian_ = nullptr, *lengths_ = nullptr, *tolerances_ = nullptr, *ax_ = nullptr, *g_ = nullptr;
    double *forward_ = nullptr, *central_ = nullptr, *x_start_ = nullptr, *diagonal_ = nullptr;
    double *spike_ = nullptr, *below_ = nullptr;
    Integer* kx_ = nullptr;
    // Declared after the pointers that it fills and before the members built from them. Members
    // are initialised in the order of declaration, so moving it would either reset the pointers or
    // hand null ones to rows_ and program_.
    const WorkArrays memory_;

    const GeneralRows rows_;
    WorkingSet set_;
    // Works directly in options_.h. So a warm start finds the last factor in place, and whatever
    // changes R here changes the caller's array.
    HessianFactor r_;
    SmoothProgram program_;
    MeritFunction merit_;
    Subproblem subproblem_;
    Differences differences_;
    DerivativeRecord record_;
    DerivativeCheck check_;
    // Stays given unless start_model has to guess; SequentialProgram gets it to know where the
    // first model came from.
    FirstHessian first_ = FirstHessian::given;
    Ending feasibility_ = Ending::optimal;
    double violation_ = 0.0;
    // Whether x may still be taken to another start. prepare sets it for a cold start and
    // leave_corner clears it, which also ends the recursion of check_derivatives.
    bool may_begin_anew_ = false;
};

// The matrix of all general rows. Without nonlinear constraints the caller's matrix does.
GeneralRows arrange_rows(const NonlinearArguments& given, double rows[], double lengths[])
{
    // Here jacobian_ was allocated with no elements, so the rows have to be the caller's own, with
    // the caller's row length tda.
    if (given.ncnlin == 0) return {{given.a, given.tda}, nullptr, lengths};
    // This runs among the initialisers, before anything has asked whether the allocation
    // succeeded; hence the test for null.
    if (rows != nullptr && given.nclin > 0)
        copy_region(whole_matrix, given.nclin, given.n, given.a, given.tda, rows, given.n);
    // The copy is packed with n numbers to a row, and the Jacobian of the nonlinear constraints
    // follows the linear rows: with nclin = 2 and n = 3 it begins at element 6.
    return {{rows, given.n}, rows + std::ptrdiff_t{given.nclin} * given.n, lengths};
}

Run::Run(const NonlinearArguments& given, Objective& objective, NonlinearConstraints& constraints,
         SolverCall<Xel_Optim_Options>& call, const Report& warnings, const CallersView* callers)
    : call_(call),
      options_(call.options),
      monitor_{&call.output, options_.print_level, options_.print_fun, call.comm, warnings},
      minor_monitor_{&call.output, options_.minor_print_level, options_.print_fun, call.comm, warnings},
      memory_(array(jacobian_, given.ncnlin == 0 ? 0 : given.general(), given.n), array(lengths_, given.general()),
              array(tolerances_, given.count()), array(ax_, given.nclin), array(g_, given.n), array(forward_, given.n),
              array(central_, given.n), array(x_start_, given.n), array(diagonal_, given.n), array(spike_, given.n),
              array(below_, given.n), array(kx_, given.n)),
      rows_(arrange_rows(given, jacobian_, lengths_)),
      set_(given.n, static_cast<Integer>(given.general()), rows_.all, options_.state, kx_),
      r_{{options_.h, given.n}, 0, given.n, {}, spike_, below_},
      program_{{given.n, given.nclin, rows_.all, given.bl, given.bu, options_.inf_bound, tolerances_, lengths_},
               objective,
               constraints,
               call.comm,
               given.x,
               ax_,
               0.0,
               0.0,
               g_,
               1.0,
               callers},
      merit_(program_),
      subproblem_(program_, differences_, rows_, set_, r_, options_),
      record_(objective.rows, given.n, given.ncnlin),
      check_{{&constraints, &objective},
             {given.n, given.x, given.bl, given.bu, options_.inf_bound},
             differences_,
             record_,
             call.comm,
             {Xel_NoCheck, options_.obj_check_start, options_.obj_check_stop, options_.con_check_start,
              options_.con_check_stop, 0},
             options_.f_prec}
{
    // Without memory the arrays below are null. The initialisers have only passed them on.
    if (!*this) return;
    // For sums of squares the debug options have no effect.
    if (objective.residuals() == 0 && options_.debug) {
        monitor_.trace = Trace::from_digits(true, options_.debug_iter);
        monitor_.debug_iter = options_.debug_iter;
        minor_monitor_.trace = Trace::from_digits(true, options_.minor_debug_iter);
    }
    call_.comm->factor_diag = diagonal_;
    // Lets the working set reach the factor that belongs to it.
    set_.hessian = &r_;
    // Variables are numbered from 1 in kx_, as guess_hessian assumes when it subtracts 1.
    std::iota(kx_, kx_ + given.n, 1);
    std::copy_n(given.x, given.n, x_start_);
    // Only the linear rows are measured: those of the nonlinear constraints have no values before
    // the first evaluation.
    for (std::ptrdiff_t i = 0; i < given.nclin; ++i) lengths_[i] = norm(given.n, &rows_.all(i, 0));
    set_tolerances();
    set_intervals();
    // Derivatives of nonlinear constraints can't be missing where there are no such constraints,
    // whatever con_deriv says.
    record_.level = record_.level_before =
        derivative_level(!options_.obj_deriv, !options_.con_deriv && given.ncnlin > 0);
    record_.print_deriv = options_.print_deriv;
}

// Tolerances that the caller sets stay as they are. Others adapt to small numbers.
void Run::set_tolerances()
{
    // tolerances_ is one array for all constraints. Those of the variables and linear rows come
    // first and may adapt to the unit, so the unit and adapts have to be set before
    // set_tolerances; the nonlinear ones follow with one common value.
    LinearConstraints& linear = program_.linear;
    // The start tells the size, too. But rows may take x far away from there, until rounding errors contradict them.
    linear.unit = linear.find_unit(linear.nclin == 0 ? largest_size(linear.n, program_.x) : 0.0);
    linear.adapts = is_default_tolerance(options_.lin_feas_tol);
    linear.set_tolerances(options_.lin_feas_tol, tolerances_);
    std::fill_n(tolerances_ + linear.count(), program_.ncnlin(), options_.nonlin_feas_tol);
}

void Run::set_intervals()
{
    // Fills the intervals for forward and central differences, one per variable. A positive
    // f_diff_int counts as given by the caller; otherwise forward_ holds only a placeholder until
    // intervals are sought. The central ones default to the cube root of the functions' precision:
    // 1e-15 gives 1e-5.
    differences_.f_prec = options_.f_prec;
    differences_.forward = forward_;
    differences_.central = central_;
    differences_.are_given = options_.f_diff_int > 0.0;
    if (differences_.are_given) check_.interval = options_.f_diff_int;
    if (program_.objective.residuals() > 0) check_.tolerance = DerivativeCheck::tolerance_of_residuals;
    std::fill_n(forward_, set_.n, options_.f_diff_int);
    std::fill_n(central_, set_.n, options_.c_diff_int > 0.0 ? options_.c_diff_int : std::cbrt(options_.f_prec));
}

NonlinearEnding Run::run()
{
    // The units are chosen only after this, since they depend on the program at the point that
    // prepare has reached.
    if (const MayEnd ending = prepare()) return *ending;
    Units units(set_.n);
    if (!units || !choose_units(program_, units)) return NonlinearEnding::out_of_memory;
    // Other units need other arrays, tolerances and a factor to match, so a second Run does the
    // rest. It is entered past this method, and therefore never changes units again.
    if (!units.are_callers()) return iterate_in(units);
    if (const MayEnd ending = start_model()) return *ending;
    return iterate();
}

MayEnd Run::prepare()
{
    // Derivatives may be looked at twice: at the caller's x if the options ask for that, and again
    // where the search for a feasible point has led. The order matters, as that search overwrites
    // x.
    const Xel_GradCheck kind = options_.verify_grad;
    const bool checks_at_start = WantedChecks(kind).at_start;
    if (checks_at_start)
        if (const MayEnd ending = check_derivatives(kind)) return *ending;
    may_begin_anew_ = !starts_warm();  // from here on: that check is about the caller's x
    // Here bounds nearby may attract x, by crash_tol. Later calls that want to keep off them pass
    // no_crash_tol.
    if (const MayEnd ending = find_feasible_point(options_.crash_tol)) return *ending;

    // A second check, where x has moved, only finds what is unset.
    const bool is_elsewhere = has_moved();
    // Before the next evaluation, so that the functions are seen exactly on the bound and not a
    // rounding error beside it.
    if (is_elsewhere) put_on_bounds();
    program_.linear.keep_within(x_start_);  // for is_in_corner: only moves within the bounds count
    // Without a move the results of the first check still hold. After one, the derivatives that
    // the caller wanted checked have been checked, so the second pass has Xel_NoCheck; if no check
    // came first, the wanted kind is done now.
    if (!checks_at_start || is_elsewhere)
        if (const MayEnd ending = check_derivatives(checks_at_start ? Xel_NoCheck : kind)) return *ending;
    return std::nullopt;
}

// Goes on in other units: from the same point and working set, but with new difference intervals.
NonlinearEnding Run::iterate_in(const Units& units)
{
    // The factor of a warm start belongs to the frame of the last working set. It has to return to
    // the natural order of the variables before their units can be applied to it.
    if (starts_warm() && !leave_frame(set_.frame(), r_, FactorOrder::natural)) return NonlinearEnding::out_of_memory;
    // Owns the scaled arrays that the second Run works on, so it has to be declared before that
    // one and outlive it.
    const RescaledProgram rescaled(program_, units, r_.r);
    if (!rescaled) return NonlinearEnding::out_of_memory;
    // Shares the functions, the options and thus the states with this run. Its may_begin_anew_
    // stays false: the start has been settled here, and is not to be left once more.
    Run run({set_.n, program_.nclin(), program_.ncnlin(), rescaled.a, set_.n, rescaled.bl, rescaled.bu, rescaled.x},
            program_.objective, program_.constraints, call_, monitor_.warnings, &rescaled.callers);
    if (!run) return NonlinearEnding::out_of_memory;
    // Beyond a bound by 1e-8 of a large unit, a variable would take linear rows along when it is put back.
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) run.tolerances_[j] /= std::max(units[j], 1.0);
    // Intervals that the caller gave are in the caller's units, and the new Run has just copied
    // them from the options as they are.
    if (run.differences_.are_given) rescaled.take_intervals(run.differences_);
    // The constructor took the present x for the start. The real one replaces it, in the new
    // units.
    units.take_variables(x_start_, run.x_start_);
    if (const MayEnd ending = run.find_feasible_point(options_.crash_tol)) return *ending;
    // The caller's derivatives have been checked before. This call evaluates the functions in the
    // new units and finds what is unset there.
    if (const MayEnd ending = run.check_derivatives(Xel_NoCheck)) return *ending;
    if (const MayEnd ending = run.start_model()) return *ending;
    const NonlinearEnding ending = run.iterate();
    // solve asks this Run, not the inner one, to print the outcome.
    program_.f = run.program_.f;
    return ending;
}

// ---- Derivatives ----

MayEnd Run::check_derivatives(Xel_GradCheck kind)
{
    check_.spec.verify_grad = kind;
    // False means that the caller's function asked to stop, which ends the run at once.
    if (!check_.evaluate()) return NonlinearEnding::stopped;
    program_.combine();
    // The start met the linear rows, so it wasn't they that moved x: it was put on bounds nearby.
    // Only then is F at the start worth an evaluation.
    const bool was_near_bounds = may_begin_anew_ && has_moved() && program_.linear.rows_hold(x_start_);
    // Stays NaN if the start isn't evaluated, and then neither comparison with F below can hold.
    double f_at_start = NAN;
    if (was_near_bounds && !program_.find_value(x_start_, f_at_start)) return NonlinearEnding::stopped;
    // Far from 0, bounds nearby may be so far away that F shows nothing there, as beside a peak.
    constexpr double clearly = 0.1;
    // The start has to be better by more than a tenth of the size of F: with F = 10 on the bounds,
    // 8.9 brings x back and 9.5 doesn't.
    if (is_finite(f_at_start) && f_at_start < program_.f - clearly * std::fabs(program_.f)) {
        // return_to_start makes the new x the start as well, so has_moved() is false in the next
        // call and this branch isn't taken twice.
        const MayEnd end = return_to_start();
        return end ? end : check_derivatives(kind);
    }
    // Else the bounds are a good start, often a better one: next to a share of 0, what it is a share of hardly matters,
    // and may go anywhere. But they may hide the way on: where a lag begins at its level, its rate makes no difference.
    const bool may_hide_it = was_near_bounds && program_.ncnlin() == 0;
    const bool is_same = may_hide_it && f_at_start == program_.f;
    bool is_dead_end = is_same || is_in_corner();
    MayEnd ending;
    if (!is_dead_end) {  // the values show most of these, before any difference intervals are sought
        // Wrong derivatives don't end it here: a dead end makes this verdict void, as the check is
        // repeated elsewhere, and otherwise they still have to be reported.
        ending = ending_of(check_.verify());
        program_.combine();
        if (ending && ending != NonlinearEnding::wrong_derivatives) return ending;
        is_dead_end = is_in_corner() || (may_hide_it && !can_fall());
    }
    if (is_dead_end) {
        // Clears may_begin_anew_, so the repeated check can't find a dead end again. It is needed
        // even if x comes back to the same corner, since the functions have been evaluated
        // elsewhere meanwhile.
        const MayEnd end = leave_corner(is_same);
        return end ? end : check_derivatives(kind);
    }
    if (kind != Xel_NoCheck && options_.print_deriv != Xel_D_NoPrint) report_derivatives(ending.has_value());
    return ending;
}

void Run::report_derivatives(bool wrong)
{
    const Objective& objective = program_.objective;
    const NonlinearConstraints& constraints = program_.constraints;
    // Without a print function of the caller's the report is printed here. Otherwise the same
    // facts are packed into a structure for that function.
    if (prints())
        return report_check(
            check_.spec,
            {set_.n, program_.x, objective.residuals(), objective.given, constraints.rows, constraints.given}, record_,
            call_.output);

    Xel_Search_Report report;
    e04paz(&report);
    record_.spec = check_.spec;
    record_.spec.code = wrong ? XE_DERIV_ERRORS : 0;
    report.deriv_info = &record_;
    report.n = set_.n;
    report.x = program_.x;
    // A sum of squares shows its Jacobian by rows, any other objective its gradient. The fields of
    // the other kind stay as e04paz leaves them.
    if (objective.residuals() > 0) {
        report.m = objective.residuals();
        report.fjac = objective.given.first;
        report.tdfjac = report.chk_tdfjac = static_cast<Integer>(objective.given.down);
    } else {
        report.g = objective.given.first;
    }
    report.ncnlin = constraints.rows;
    report.conjac = constraints.given.first;
    report.tdconjac = set_.n;
    // Set only while the report is handed over, so that the print function can tell this call from
    // those of the iterations.
    call_.comm->check_report = TRUE;
    hand_over(report, monitor_);
    call_.comm->check_report = FALSE;
}

// ---- The start ----

MayEnd Run::find_feasible_point(double crash_tol)
{
    // A cold start has no factor yet, and with 0 rows none is carried along while the working set
    // changes. start_model gives it its full size.
    r_.rows = starts_warm() ? set_.n : 0;
    // A second Run counts as warm even after a cold start, because the states left by the first
    // search still hold in other units.
    const Crash crash{
        .warm = starts_warm() || has_own_units(), .vertex = false, .crash_tol = crash_tol, .keeps_start = true};
    feasibility_ = subproblem_.find_feasible_point(crash, minor_monitor_, violation_);
    // x may have changed, and program_ keeps its norm beside it.
    program_.xnorm = norm(set_.n, program_.x);
    if (feasibility_ == Ending::out_of_memory) return NonlinearEnding::out_of_memory;
    if (feasibility_ != Ending::optimal) return NonlinearEnding::linear_infeasible;
    if (options_.minor_print_level != Xel_NoPrint && prints() && !has_own_units())
        monitor_.print<XM_QPNL_ucc_lin_con_feas>();
    return std::nullopt;
}

// Puts x on bounds that only rounding errors of its way keep it off: they would hide a corner.
void Run::put_on_bounds()
{
    // Measured by the size of the start, since the rounding errors come from the way from there. A
    // variable that started at 0 is moved only if it is on the bound already.
    for (std::ptrdiff_t j = 0; j < set_.n; ++j)
        for (const double bound : {program_.linear.bl[j], program_.linear.bu[j]})
            if (std::fabs(program_.x[j] - bound) <= rounding * std::fabs(x_start_[j])) program_.x[j] = bound;
}

bool Run::has_moved() const
{
    // The length of the whole way, compared with an absolute limit: what rounding alone does to x
    // near 1 doesn't count as a move.
    ScaledSum way;
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) way.add(program_.x[j] - x_start_[j]);
    return way.norm() > rounding;
}

MayEnd Run::return_to_start()
{
    std::copy_n(x_start_, set_.n, program_.x);
    // The search may still move x to meet the linear rows, but without a crash tolerance it isn't
    // drawn to the same bounds again.
    if (const MayEnd ending = find_feasible_point(no_crash_tol)) return ending;
    std::copy_n(program_.x, set_.n, x_start_);  // x hasn't moved any more
    return std::nullopt;
}

// The nonlinear constraints need slopes as well.
bool Run::has_values() const
{
    const NonlinearConstraints& c = program_.constraints;
    return is_finite(program_.f) && all_finite(c.rows, c.values) &&
           all_finite(std::ptrdiff_t{c.rows} * set_.n, c.jacobian.first);
}

// Whether the functions show no way on from x: they have no value or no finite slope there, or F is flat where the way
// from the start has led.
bool Run::is_in_corner() const
{
    // After a warm start, in a second Run, or once another start has been tried, x stays where it
    // is.
    if (!may_begin_anew_) return false;
    const LinearConstraints& linear = program_.linear;
    // Matters only where derivatives are found by differences and linear rows have taken x onto a
    // bound that the start was not on.
    const bool may_hide_it = program_.objective.unset > 0 && program_.nclin() > 0 &&
                             has_met_bound(set_.n, x_start_, program_.x, linear.bl, linear.bu);
    // Values come first: the later tests read slopes, and tell little where the functions have
    // none.
    return !has_values() || are_dead_end(set_.n, program_.g, program_.ncnlin() == 0 && has_moved(), may_hide_it) ||
           is_stuck();
}

// Whether F can fall within the bounds, to first order. Where a slope is NaN, it may.
bool Run::can_fall() const
{
    const LinearConstraints& bounds = program_.linear;
    for (std::ptrdiff_t j = 0; j < set_.n; ++j) {
        const double slope = program_.g[j], x = program_.x[j];
        // With slope 2 a variable would have to decrease, which its lower bound prevents. A NaN
        // fails all three comparisons and so counts as a way down. Only the bounds of variables
        // are looked at, not the general rows.
        if (!(slope == 0.0 || (slope > 0.0 && x <= bounds.bl[j]) || (slope < 0.0 && x >= bounds.bu[j]))) return true;
    }
    return false;
}

// Whether F can't fall, and none of the nonlinear constraints that are violated has a slope: at radius 0 a tin holds
// nothing, and takes no sheet.
bool Run::is_stuck() const
{
    if (can_fall()) return false;
    const LinearConstraints& bounds = program_.linear;
    bool misses_any = false;
    for (std::ptrdiff_t i = 0; i < program_.ncnlin(); ++i) {
        const std::ptrdiff_t j = bounds.count() + i;
        if (std::fabs(program_.violation(j)) <= tolerances_[j]) continue;
        // One violated constraint with a slope is enough to show a way on.
        if (largest_size(set_.n, &program_.constraints.jacobian(i, 0)) != 0.0) return false;
        misses_any = true;
    }
    // Without a violated constraint a flat F alone isn't stuck here; it may be a solution.
    return misses_any;
}

// Takes x to another start. A corner where F is flat, or only rises, may be the solution: from there only if that makes
// F lower, or, even for the same F, if bounds nearby have made the corner.
MayEnd Run::leave_corner(bool even_for_same)
{
    // First of all, since the searches and checks that follow must not lead back here.
    may_begin_anew_ = false;
    const Integer n = set_.n;
    LinearConstraints& linear = program_.linear;
    double *lower = nullptr, *upper = nullptr, *sizes = nullptr;
    const WorkArrays memory(array(lower, linear.count()), array(upper, linear.count()), array(sizes, linear.nclin));
    if (!memory) return NonlinearEnding::out_of_memory;
    // The corner competes only if F and its slopes make sense there, or if F can't fall from it.
    // Nonlinear constraints rule it out, as F alone doesn't say which point is better then.
    const bool may_be_solution = program_.ncnlin() == 0 && has_values() && (all_finite(n, program_.g) || !can_fall());
    // With infinity any finite value elsewhere wins.
    const double f = may_be_solution ? program_.f : INFINITY;
    double *const x = program_.x, *const corner = x_start_;
    // x is now the start, and x_start_ keeps the corner. If the new point is taken, later moves
    // are therefore measured from the corner.
    std::swap_ranges(x, x + n, corner);
    // Brings the values of the linear rows and the sizes of their terms up to date with x;
    // begin_inside calls it when it needs them.
    const auto measure = [&] {
        linear.multiply(x, ax_);
        for (std::ptrdiff_t i = 0; i < linear.nclin; ++i) sizes[i] = linear.terms(i, x);
    };
    const LinearConstraints callers = linear;
    // For the search the program has the narrower bounds that begin_inside writes into these
    // arrays. They belong to this method, so the caller's must be back before it returns.
    linear.bl = lower;
    linear.bu = upper;
    begin_inside({n, n, callers.count(), callers.bl, callers.bu, callers.inf_bound, ax_, sizes}, x, lower, upper,
                 measure, [&] { return !find_feasible_point(no_crash_tol); });
    linear = callers;
    // Once more with the true bounds, so that the working set and its states refer to these and
    // not to the narrower ones.
    if (const MayEnd ending = find_feasible_point(no_crash_tol)) return ending;
    double f_here;
    if (!program_.find_value(x, f_here)) return NonlinearEnding::stopped;
    // A NaN fails both comparisons, so x goes back to the corner.
    if (f_here < f || (even_for_same && f_here == f)) return std::nullopt;
    std::copy_n(corner, n, x);
    // With the caller's crash tolerance again, as in prepare, so that the corner gets its bounds
    // back into the working set.
    return find_feasible_point(options_.crash_tol);
}

// The Hessian's factor, and the working set with the nonlinear constraints.
MayEnd Run::start_model()
{
    Objective& objective = program_.objective;
    r_.rows = set_.n;
    // Before any guess: start_hessian measures curvature by this unit.
    program_.choose_unit();
    if (!starts_warm()) {
        // The identity, which stays if the guess finds it near enough or if h_unit_init asks for
        // it. Otherwise the guess or the objective's own model replaces it.
        fill_region(whole_matrix, set_.n, set_.n, 0.0, 1.0, r_.r.first, r_.r.down);
        if (guesses_hessian()) first_ = start_hessian(program_, set_, r_);
        else if (!options_.h_unit_init && !objective.model_hessian(set_, r_)) return NonlinearEnding::out_of_memory;
    }
    // Holds for warm starts too: steps from a nearly singular factor would go astray. The last
    // argument of restart drops couplings between parameters that may only seem to depend on each
    // other at the start.
    if (measure(r_).is_ill_conditioned()) {
        if (starts_warm() && options_.print_level != Xel_NoPrint && prints())
            monitor_.print<XM_QPNL_ucc_bad_init_hess_r_refact>();
        restart(r_, set_, objective.residuals() > 0, true);
    }
    // Before the states are chosen, since choose_nonlinear_constraints sets the multipliers of
    // free constraints to 0 again.
    if (starts_warm()) std::copy_n(options_.lambda + program_.linear.count(), program_.ncnlin(), merit_.u);
    if (program_.ncnlin() == 0) return std::nullopt;
    choose_nonlinear_constraints();
    const Integer* const states = set_.state + program_.linear.count();
    // Only states above free belong to the working set; violated constraints have negative ones.
    const auto chosen = std::count_if(states, states + program_.ncnlin(), [](Integer is) { return is > state::free; });
    monitor_.trace.line(1, "e04ucs:\nNFIXED = %1ld  LINACT = %1ld  NLNACT = %1ld\n", set_.n - set_.nfree, set_.nactiv,
                        chosen);
    return std::nullopt;
}

// Puts nonlinear constraints into the first working set: those that a cold start finds at their bounds, or nearly so;
// the nearest ones first, as long as there is room.
void Run::choose_nonlinear_constraints()
{
    const LinearConstraints& bounds = program_.linear;
    // Each constraint in the working set takes one dimension of the null space, so no more than
    // its present size can be added.
    Integer room = set_.nz();
    for (std::ptrdiff_t j = bounds.count(); j < program_.count(); ++j) {
        Integer& is = set_.state[j];
        is = room > 0 ? starting_state(bounds, j, starts_warm(), is) : state::free;
        // A constraint outside the working set has no multiplier, so one left from the last run
        // must not reach the merit function.
        if (is == state::free) merit_.u[j - bounds.count()] = 0.0;
        else --room;
    }
    // Each round takes one more constraint out of the free ones, so the loop ends when there is no
    // room or none is near enough.
    while (!starts_warm() && room-- > 0) {
        const std::ptrdiff_t j = nearest_constraint();
        if (j < 0) return;
        const double c = program_.value(j);
        // The nearer bound if there are two: with bounds 0 and 10 and c = 8, 2 < 8 chooses the
        // upper one. A tie goes to the lower.
        const bool at_upper = !bounds.has_lower(j) || (bounds.has_upper(j) && bounds.bu[j] - c < c - bounds.bl[j]);
        set_.state[j] = at_upper ? state::upper : state::lower;
    }
}

std::ptrdiff_t Run::nearest_constraint() const
{
    const LinearConstraints& bounds = program_.linear;
    std::ptrdiff_t nearest = -1;
    // Starts at the tolerance, so only constraints closer than that, relative to their bound, are
    // found at all; -1 says that there are none.
    double least = options_.crash_tol;
    for (std::ptrdiff_t j = bounds.count(); j < program_.count(); ++j) {
        if (set_.state[j] != state::free) continue;
        const auto distance = [&](double bound) { return std::fabs(program_.value(j) - bound) / size_from_one(bound); };
        for (const double bound : {bounds.bl[j], bounds.bu[j]}) {
            // Written so that a NaN is passed over as well. Of equal distances the first one
            // stays.
            if (std::fabs(bound) >= bounds.inf_bound || !(distance(bound) < least)) continue;
            least = distance(bound);
            nearest = j;
        }
    }
    return nearest;
}

// ---- The method ----

NonlinearEnding Run::iterate()
{
    // Where constraints have moved the caller's start onto a bound, x tells no way back from there.
    const LinearConstraints& linear = program_.linear;
    // Variables with room to their bounds take their present value as the start. The others keep
    // the earlier one, which lies on the side to which they can return.
    for (std::ptrdiff_t j = 0; j < set_.n; ++j)
        if (linear.room(j, program_.x) > linear.tolerance(j)) x_start_[j] = program_.x[j];
    SequentialProgram method(program_, set_, r_, subproblem_, merit_, check_, options_, first_,
                             {monitor_, minor_monitor_}, x_start_);
    if (!method) return NonlinearEnding::out_of_memory;
    const NonlinearEnding ending = method.run();
    // Set before the check for memory, so that the caller learns the count even then.
    options_.iter = method.iterations;
    if (ending == NonlinearEnding::out_of_memory) return ending;

    // report_solution may call the caller's print function, which can change the flag.
    const Integer flag = call_.comm->flag;
    report_solution(ending, method);
    call_.comm->flag = flag;  // whatever the caller's print function made of it
    // A subproblem that can't be solved has none.
    if (!subproblem_.step.feasible) std::copy_n(merit_.u, program_.ncnlin(), options_.lambda + program_.linear.count());
    // Returning the Hessian may fail for want of memory, and that replaces any other ending, since
    // options_.h is then of no use.
    return method.return_hessian() ? ending : NonlinearEnding::out_of_memory;
}

void Run::report_solution(NonlinearEnding ending, const SequentialProgram& method)
{
    // Comes first, because the report reads these multipliers. The callers_ views below serve the
    // same end: a second Run reports in the caller's units, not in its own.
    program_.return_multipliers(set_, subproblem_.rlam);
    xel::optim::report_solution({.name = nullptr,
                                 .major_iterations = method.iterations,
                                 .iterations = method.minor_iterations,
                                 .endstate = end_state(ending),
                                 .feasible = ending != NonlinearEnding::nonlinear_infeasible,
                                 .objective = program_.f,
                                 .set = set_,
                                 .constraints = program_.callers_linear(),
                                 .ncnlin = program_.ncnlin(),
                                 .conf = program_.constraints.values,
                                 .x = program_.callers_x(),
                                 .ax = program_.callers_ax()},
                                subproblem_.rlam, options_.lambda, monitor_);
}

void Run::print_outcome(NonlinearEnding ending) const
{
    const Xel_PrintLevel level = options_.print_level;
    // Relies on the order of NonlinearEnding: from wrong_derivatives on there is no result to
    // print.
    if (!prints() || level == Xel_NoPrint || level == Xel_Iter || level == Xel_Iter_Long ||
        ending >= NonlinearEnding::wrong_derivatives)
        return;
    if (ending == NonlinearEnding::optimal) monitor_.print<XM_QPNL_ucc_opt_found>();
    // feasibility_ is about the linear constraints alone. If they couldn't be met there is no F to
    // show, but only the sum of infeasibilities from the last search.
    if (feasibility_ == Ending::optimal) monitor_.print<XM_QPNL_ucc_final_obj_val>(program_.f);
    else if (feasibility_ == Ending::infeasible) monitor_.print<XM_QPNL_ucc_min_sum_infeas>(violation_);
    else monitor_.print<XM_QPNL_ucc_final_sum_infeas>(violation_);
}

void report_ending(NonlinearEnding ending, Integer iterations, const Report& report)
{
    // Every enumerator handled here has its own case, without a default. A stop by the user gives
    // no message here, as solve passes that on itself.
    switch (ending) {
        case NonlinearEnding::not_converged:
            return report.warning<XW_NOT_CONVERGED>();
        case NonlinearEnding::linear_infeasible:
            return report.warning<XW_LIN_NOT_FEASIBLE>();
        case NonlinearEnding::nonlinear_infeasible:
            return report.warning<XW_NONLIN_NOT_FEASIBLE>();
        case NonlinearEnding::too_many_iterations:
            return report.warning<XW_TOO_MANY_ITER>(iterations);
        case NonlinearEnding::no_progress:
            return report.warning<XW_KT_CONDITIONS>();
        case NonlinearEnding::wrong_derivatives:
            return report.error<XE_DERIV_ERRORS>("\n  and/or the nonlinear constraints");
        case NonlinearEnding::out_of_memory:
            return report.out_of_memory();
        case NonlinearEnding::optimal:
        case NonlinearEnding::stopped:
            return;
    }
}

// What a warm start takes from the last run, besides the states.
bool model_is_finite(const NonlinearArguments& given, const Xel_Optim_Options& options, const Report& report)
{
    const std::ptrdiff_t n = given.n;
    const char* wrong = nullptr;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        // R is upper triangular, so row i is read from its diagonal on: with n = 3 the rows begin
        // at elements 0, 4 and 8 and have 3, 2 and 1 numbers. What lies below isn't looked at.
        const double* const row = options.h + i * (n + 1);
        // One NaN or infinity spoils the sum of squares. So do finite numbers whose squares
        // overflow.
        if (!is_finite(dot(n - i, row, row))) wrong = "options.h";
    }
    // Only the multipliers of nonlinear constraints are taken over by start_model, so the others
    // needn't be finite.
    if (!all_finite(given.ncnlin, options.lambda + n + given.nclin)) wrong = "options.lambda";
    if (wrong != nullptr) report.error<XE_ARRAY_CONS>(wrong, "a warm start needs finite numbers there");
    return wrong == nullptr;
}

}  // namespace

bool sizes_suit(const NonlinearArguments& given, const Report& report)
{
    // Stops at the first failure, so one message is given. The row length matters only if there
    // are linear rows.
    return report.at_least("n", given.n, 1) && report.at_least("nclin", given.nclin, 0) &&
           report.at_least("ncnlin", given.ncnlin, 0) &&
           (given.nclin == 0 || report.spans("tda", given.tda, "n", given.n));
}

bool bounds_and_states_suit(const NonlinearArguments& given, const SolverCall<Xel_Optim_Options>& call,
                            const Report& report)
{
    // The three parts of the bounds, variables, linear rows and nonlinear constraints, have error
    // codes of their own. States, h and lambda are input only for a warm start, and are left
    // unread otherwise.
    const double *const bl = given.bl, *const bu = given.bu, infinite = call.options.inf_bound;
    const std::ptrdiff_t n = given.n, linear = n + given.nclin, count = given.count();
    return bounds_suit<XE_BOUND, XE_BOUND_EQ>(report, bl, bu, 0, n, 0, infinite) &&
           bounds_suit<XE_BOUND_LCON, XE_BOUND_EQ_LCON>(report, bl, bu, n, linear, n, infinite) &&
           bounds_suit<XE_BOUND_NLCON, XE_BOUND_EQ_NLCON>(report, bl, bu, linear, count, linear, infinite) &&
           (call.options.start != Xel_Warm || (call.states_within(state::below, state::temporary, count) &&
                                               model_is_finite(given, call.options, report)));
}

void solve(const NonlinearArguments& given, Objective& objective, NonlinearConstraints& constraints,
           SolverCall<Xel_Optim_Options>& call, const Report& report, XelError* fail)
{
    // Warnings during the run are kept here until repeat_in passes them on, ahead of the message
    // about the ending.
    EarlyWarning warning(fail);
    const Report warnings(call.options.name, &warning);

    // Set before the run, since the functions may be evaluated as soon as it starts.
    objective.bl = constraints.bl = given.bl;
    objective.bu = constraints.bu = given.bu;
    Run run(given, objective, constraints, call, warnings);
    const NonlinearEnding ending = run ? run.run() : NonlinearEnding::out_of_memory;
    // If the Run couldn't be built, the results may lack their arrays, so nothing is copied out.
    if (run) {
        objective.return_derivatives();
        constraints.return_derivatives();
        std::copy_n(constraints.values, given.ncnlin, call.options.conf);
    }
    call.options.nf = objective.evaluations();
    // For sums of squares the ending is also handed on as a number, whatever message follows.
    if (fail != nullptr && objective.residuals() > 0) fail->errnum = static_cast<Integer>(ending);
    warning.repeat_in(fail);
    if (ending == NonlinearEnding::stopped) call.stopped_by_user();
    else report_ending(ending, call.options.iter, report);
    // After the messages, so that the outcome is the last thing printed before the call is
    // finished.
    if (run) run.print_outcome(ending);
    call.finish();
}

}  // namespace xel::optim
