#include "optim/sparse_nlp/nonlinear_solver.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

#include "frame/finite.hpp"
#include "optim/smooth/inner_start.hpp"
#include "optim/sparse_nlp/program_scales.hpp"

namespace xel::optim::sparse {
namespace {

// The caller's arrays as they were.
class Copy {
public:
    Copy(const NonlinearSolution& arrays, const GivenNonlinearProgram& program)
        : arrays_(arrays),
          n_(program.n),
          all_(std::ptrdiff_t{program.n} + program.m),
          memory_(array(kept_.x, all_), array(kept_.state, all_), array(kept_.multipliers, all_),
                  array(kept_.gradient, n_))
    {
        if (memory_) copy(arrays_, kept_);
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }
    void restore() const { copy(kept_, arrays_); }
    bool has_same_x() const { return std::equal(kept_.x, kept_.x + n_, arrays_.x); }
    const double* x() const { return kept_.x; }

private:
    void copy(const NonlinearSolution& from, const NonlinearSolution& to) const
    {
        std::copy_n(from.x, all_, to.x);
        std::copy_n(from.state, all_, to.state);
        std::copy_n(from.multipliers, all_, to.multipliers);
        std::copy_n(from.gradient, n_, to.gradient);
    }
    const NonlinearSolution& arrays_;
    const Integer n_;
    const std::ptrdiff_t all_;
    NonlinearSolution kept_{};
    const WorkArrays memory_;
};

struct Found {
    const NonlinearResult result;
    const Copy arrays;
};

class NonlinearRun {
public:
    NonlinearRun(const GivenNonlinearProgram& program, const NonlinearRules& rules, NonlinearFunctions& functions,
                 const NonlinearSolution& arrays, NonlinearMonitor& monitor, const LinePrinter& verification)
        : p_(program),
          rules_(rules),
          functions_(functions),
          arrays_(arrays),
          monitor_(monitor),
          verification_(verification),
          memory_(array(at_.g, program.nonlinear_variables()), array(at_.c, program.ncnln),
                  array(at_.jacobian, program.jacobian_elements()), array(judged_, program.ncnln),
                  array(units_, std::ptrdiff_t{program.n} + program.m + 1))
    {
    }
    NonlinearResult run();

private:
    bool begin();
    bool satisfy_linear_rows(const GivenNonlinearProgram& program);
    bool begin_functions();
    bool has_finite_slopes() const;
    bool is_in_corner() const;
    bool leave_corner();
    bool go_elsewhere();
    void return_if_worse();
    bool begin_nonlinear_rows();
    void optimise();
    void make_feasible();
    void find_feasible_point(const GivenNonlinearProgram& program);
    void run_passes(const GivenNonlinearProgram& program, NonlinearFunctions& functions, const MajorRules& rules);
    bool pass_again(const GivenNonlinearProgram& program, NonlinearFunctions& functions, MajorRules rules);
    bool misses_rows(double tolerance, double least_size);
    bool hides_slope() const;
    bool is_lost() const;
    bool is_below(const NonlinearResult& other) const;
    bool is_better_than(const NonlinearResult& other) const;
    Found found() const { return {result_, Copy(arrays_, p_)}; }
    bool keeps_last(const Found& first);
    void take_back(const Found& first);
    Evaluation return_to(const Copy& start);
    Evaluation begin_on_rows(const Copy& start, bool& may_hold);
    void begin_anew(const Copy& start);
    bool gave_up() const;
    bool choose_units(WorkingProblem& problem, bool scales_all, SimplexMonitor& monitor);
    void pass(WorkingProblem& problem, const MajorRules& rules);
    void take_rows(const GivenNonlinearProgram& program);
    void finish_functions();
    bool linear_part_is_finite() const;

    const GivenNonlinearProgram& p_;
    const NonlinearRules& rules_;
    NonlinearFunctions& functions_;
    const NonlinearSolution& arrays_;
    NonlinearMonitor& monitor_;
    const LinePrinter& verification_;
    FunctionValues at_;
    double f_at_start_ = 0.0, objective_at_start_ = 0.0;  // once the linear rows hold
    double* judged_;  // of the nonlinear rows: their sizes, or the functions by which the run ended
    double* units_;   // of the last pass
    const WorkArrays memory_;
    std::optional<Copy> given_;     // the caller's start, within the bounds
    double f_at_given_ = INFINITY;  // the objective there, if the rows hold but the run has left it
    bool may_go_elsewhere_ = false;
    NonlinearResult result_;
};

// ---- The start ----

bool NonlinearRun::begin()
{
    p_.keep_within_bounds(arrays_.x, p_.n);  // for has_same_x: moves to bounds of variables don't count
    given_.emplace(arrays_, p_);
    if (!*given_ || !satisfy_linear_rows(p_)) return false;
    may_go_elsewhere_ = !rules_.warm;
    return begin_functions() || (is_in_corner() && leave_corner() && begin_functions());
}

bool NonlinearRun::has_finite_slopes() const
{
    return all_finite(p_.nonln, at_.g) && all_finite(p_.jacobian_elements(), at_.jacobian);
}

// Whether the functions show no way on from x: they have no value or no finite slope there, or the objective is flat
// where the linear rows have led.
bool NonlinearRun::is_in_corner() const
{
    if (!may_go_elsewhere_) return false;
    if (result_.outcome != Outcome::optimal) return result_.outcome == Outcome::undefined;
    const bool flat_counts = p_.ncnln == 0 && p_.iobj == 0 && !given_->has_same_x();
    const bool may_hide_it =
        functions_.uses_differences() && has_met_bound(p_.nonln, given_->x(), arrays_.x, p_.bl, p_.bu);
    return !has_finite_slopes() || are_dead_end(p_.nonln, at_.g, flat_counts, may_hide_it);
}

// Takes x to another start. A corner where F is flat may be the solution: from there only if that makes F lower.
bool NonlinearRun::leave_corner()
{
    const Copy corner(arrays_, p_);
    const bool is_defined = result_.outcome != Outcome::undefined && has_finite_slopes();
    const double sign = rules_.major.search.sign, f = is_defined ? sign * at_.f : INFINITY;
    if (result_.outcome != Outcome::undefined && given_->has_same_x()) {
        take_rows(p_);
        if (p_.violations(arrays_.x, rules_.major.search.feasibility).count == 0)
            f_at_given_ = sign * result_.objective;
    }
    result_.outcome = Outcome::no_memory;
    if (!corner || !go_elsewhere()) return false;
    const Evaluation answer = functions_.evaluate(arrays_.x, at_);
    if (answer == Evaluation::done && sign * at_.f < f) return true;
    corner.restore();
    result_.outcome = outcome_of(answer);
    return answer != Evaluation::stopped;
}

// Takes x to the start that inner_start.hpp makes of the caller's, once in a run.
bool NonlinearRun::go_elsewhere()
{
    may_go_elsewhere_ = false;
    const std::ptrdiff_t all = std::ptrdiff_t{p_.n} + p_.m;
    double *lower = nullptr, *upper = nullptr, *sizes = nullptr;
    const WorkArrays memory(array(lower, all), array(upper, all), array(sizes, p_.m));
    result_.outcome = Outcome::no_memory;
    if (!memory) return false;
    given_->restore();
    double *const x = arrays_.x, *const rows = x + p_.n;
    const auto measure = [&] {
        p_.find_linear_part(x, rows);
        std::fill_n(sizes, p_.m, 0.0);
        p_.each_coefficient([&](Integer i, Integer j, double factor) { sizes[i] += std::fabs(factor * x[j]); });
    };
    GivenNonlinearProgram inside = p_;
    inside.bl = lower;
    inside.bu = upper;
    begin_inside({p_.n, p_.n + p_.ncnln, all, p_.bl, p_.bu, p_.infinity, rows + p_.ncnln, sizes + p_.ncnln}, x, lower,
                 upper, measure, [&] { return satisfy_linear_rows(inside); });
    return satisfy_linear_rows(p_);
}

// Returns to the caller's start if that is better than where the other one has led: costs that grow like a root may be
// least for none, where their slope is infinite.
void NonlinearRun::return_if_worse()
{
    const double f = rules_.major.search.sign * result_.objective;
    const bool has_ended = result_.outcome == Outcome::optimal || result_.outcome == Outcome::inexact ||
                           result_.outcome == Outcome::no_progress || result_.outcome == Outcome::undefined;
    if (!has_ended || !(f > f_at_given_) || is_repeated(f_at_given_, f, rules_.major.search.f_precision)) return;
    given_->restore();
    const Evaluation answer = functions_.evaluate(arrays_.x, at_);
    result_.outcome = answer == Evaluation::stopped ? Outcome::stopped : Outcome::undefined;
}

bool NonlinearRun::satisfy_linear_rows(const GivenNonlinearProgram& program)
{
    const LinearStart found =
        approach_linear_rows(program, rules_.start, arrays_.x, arrays_.state, arrays_.multipliers, monitor_);
    result_.iterations += found.iterations;
    result_.infeasible = found.infeasible;
    result_.infeasibility = found.infeasibility;
    result_.exceeded = ExceededLimit::all;
    result_.outcome = outcome_of(found.ending);
    return result_.linear_feasible = result_.outcome == Outcome::optimal;
}

bool NonlinearRun::begin_functions()
{
    if (p_.nonlinear_variables() == 0) return true;
    result_.outcome = outcome_of(functions_.begin(arrays_.x, at_));
    if (is_in_corner()) return false;
    if (result_.outcome == Outcome::optimal)
        result_.outcome = verify_derivatives(p_, functions_, rules_.verification, arrays_.x, at_, verification_);
    if (result_.outcome == Outcome::optimal) result_.outcome = outcome_of(functions_.complete(arrays_.x, at_));
    return result_.outcome == Outcome::optimal && !is_in_corner();
}

bool NonlinearRun::begin_nonlinear_rows()
{
    result_.outcome = outcome_of(include_nonlinear_rows(p_, at_, rules_.start, arrays_.x, arrays_.state, monitor_));
    return result_.outcome == Outcome::optimal;
}

// ---- The passes ----

// By the point in x. scales_all: not only what is linear, though the caller doesn't ask for it.
bool NonlinearRun::choose_units(WorkingProblem& problem, bool scales_all, SimplexMonitor& monitor)
{
    const ScalingRules scaling{rules_.scales_all || scales_all, rules_.subproblems.scale_tolerance,
                               rules_.subproblems.iterations.feasibility};
    std::optional<Evaluation> answer;
    if (problem)
        answer = problem.choose_units({arrays_.x, problem.functions.uses_differences(), scales_all}, at_,
                                      rules_.subproblems.scales || scales_all, scaling, monitor);
    if (answer == Evaluation::done) return true;
    result_.outcome = answer ? outcome_of(*answer) : Outcome::no_memory;
    return false;
}

void NonlinearRun::pass(WorkingProblem& problem, const MajorRules& rules)
{
    const Integer n = p_.n, m = p_.m;
    problem.copy_units(units_);
    result_.outcome = Outcome::no_memory;
    HessianModel hessian(problem.p.nonlinear_variables(), rules_.limited, rules_.most_changes, rules_.flush_after);
    if (!hessian) return;
    LinearisedProgram subproblem(problem, rules.search.sign, hessian, rules_.subproblems, monitor_);
    SequentialSolver solver(problem, subproblem, hessian, rules, result_.only_feasible, monitor_);
    if (!subproblem.has_memory() || !solver) return;
    solver.iterations = result_.iterations;
    problem.from_caller(arrays_.x, at_);
    result_.outcome = solver.run(arrays_.x, arrays_.state, at_);
    problem.to_caller(arrays_.x, at_);
    result_.exceeded = solver.exceeded;
    result_.majors = solver.majors;
    result_.iterations = solver.iterations;
    result_.superbasics = subproblem.superbasics();
    result_.feasible = solver.feasible;
    result_.optimality = solver.optimality;
    result_.penalty = solver.penalty();
    result_.elastic_weight = subproblem.price();
    take_rows(problem.p);
    constexpr double clearly = 10.0;  // beside the tolerance
    if (result_.feasible && misses_rows(clearly * rules_.major.search.feasibility, 1.0)) {
        result_.feasible = false;
        if (result_.outcome == Outcome::optimal || result_.outcome == Outcome::inexact)
            result_.outcome = Outcome::no_progress;
    }
    constexpr double last_digits = 1e-5;  // of functions with six or seven
    result_.nearly_feasible = !misses_rows(last_digits, 0.0);
    const RowViolations left =
        result_.feasible ? RowViolations{} : p_.violations(arrays_.x, rules_.major.search.feasibility);
    result_.infeasible = left.count;
    result_.infeasibility = left.sum;
    monitor_.pass_ended(result_.only_feasible, solver.majors, solver.iterations);

    // Multipliers of a program that is maximised have the signs that they have for the objective itself.
    const double sign = rules.search.sign < 0.0 && solver.feasible ? -1.0 : 1.0;
    subproblem.copy_states(arrays_.state);
    for (Integer j = 0; j < n; ++j) {
        arrays_.multipliers[j] = sign * subproblem.reduced_cost(j);
        arrays_.gradient[j] = sign * subproblem.gradient[j];
    }
    for (Integer i = 0; i < m; ++i) arrays_.multipliers[n + i] = sign * subproblem.multipliers()[i];
    problem.multipliers_to_caller(arrays_.multipliers, arrays_.gradient);
    if (p_.iobj > 0) arrays_.multipliers[n + p_.iobj - 1] = -1.0;
}

// Whether a feasible point is still worth looking for.
bool NonlinearRun::gave_up() const
{
    switch (result_.outcome) {
        case Outcome::optimal:
        case Outcome::undefined:
        case Outcome::stopped:
        case Outcome::no_memory:
        case Outcome::internal:
            return false;
        case Outcome::too_many_iterations:
            return result_.exceeded != ExceededLimit::all;
        default:
            return true;
    }
}

void NonlinearRun::optimise()
{
    f_at_start_ = at_.f;
    take_rows(p_);
    objective_at_start_ = result_.objective;
    if (p_.ncnln == 0) return run_passes(p_, functions_, rules_.major);
    const Copy start(arrays_, p_);
    result_.outcome = Outcome::no_memory;
    if (!start) return;
    run_passes(p_, functions_, rules_.major);
    if (result_.outcome == Outcome::infeasible || result_.outcome == Outcome::no_progress) begin_anew(start);
    if (!rules_.feasible_at_end || result_.feasible || !gave_up()) return;
    monitor_.feasibility_begins();
    make_feasible();
}

// Whether what passes for feasible isn't, since a row has another size here than at the start, by which its unit was
// chosen: it is violated by more than the tolerance for its terms, which count at least as much as the least size, or
// by a part of its bound that anyone would see.
bool NonlinearRun::misses_rows(double tolerance, double least_size)
{
    constexpr double seen = 1e-3;  // beside the bound
    std::fill_n(judged_, p_.ncnln, least_size);
    const auto add_term = [&](Integer i, Integer j, double slope) { judged_[i] += std::fabs(slope * arrays_.x[j]); };
    p_.each_linear_term(add_term);
    p_.each_derivative([&](Integer i, Integer j, Integer element) { add_term(i, j, at_.jacobian[element]); });
    for (Integer i = 0; i < p_.ncnln; ++i) {
        const Integer j = p_.n + i;
        const double row = arrays_.x[j], beyond = p_.beyond(j, row);
        const double bound = std::fabs(row < p_.bl[j] ? p_.bl[j] : p_.bu[j]);
        const double size = std::max(judged_[i], std::fabs(row));
        if (beyond > tolerance * size || (bound > 0.0 && beyond > seen * bound)) return true;
    }
    return false;
}

// Whether what passes for optimal isn't, since the objective's unit was chosen by steep slopes at the start and hides
// those that are left: where a variable changes by its size, within its bounds, they promise a part of the objective
// that anyone would see. An objective that is itself nothing beside that has come to 0, as at the end of an exact fit;
// and slopes that are estimated may be wrong by as much.
bool NonlinearRun::hides_slope() const
{
    if (result_.outcome != Outcome::optimal || p_.ncnln > 0 || functions_.uses_differences()) return false;
    const double seen = std::max(1e-4, 10.0 * rules_.major.optimality);  // a coarse tolerance allows them
    const double size = std::fabs(result_.objective);
    double promised = 0.0;
    for (Integer j = 0; j < p_.n; ++j) {
        const double x = arrays_.x[j], way = std::min({std::fabs(x), x - p_.bl[j], p_.bu[j] - x});
        promised = std::max(promised, way * std::fabs(arrays_.multipliers[j]));
    }
    return promised > seen * (1.0 + size) && size > seen * promised;
}

// Whether what passes for optimal is worse than the start and only lacks a slope that would tell the way: a box without
// a floor holds nothing, whatever its height.
bool NonlinearRun::is_lost() const
{
    return result_.outcome == Outcome::optimal && !result_.only_feasible &&
           rules_.major.search.sign * (result_.objective - objective_at_start_) > 0.0 &&
           absolute_sum(p_.n, arrays_.gradient) == 0.0;
}

// From x on, where the functions are known. Where a further pass leads lower, the units may be wrong once more.
void NonlinearRun::run_passes(const GivenNonlinearProgram& program, NonlinearFunctions& functions,
                              const MajorRules& rules)
{
    constexpr Integer most_further = 5;
    WorkingProblem problem(program, functions);
    if (!choose_units(problem, false, monitor_)) return;
    pass(problem, rules);
    for (Integer further = 0; further < most_further; ++further)
        if (!pass_again(program, functions, rules)) break;
    if (hides_slope() || is_lost()) result_.outcome = Outcome::no_progress;
}

// Another pass from the point found. It is made where no step was better, or the last pass had other units, by the
// sizes at its own start: then with all scaled by the sizes there. And it is made where longer differences show a slope
// that short ones hid: what was found is no optimum then. Returns whether it leads to a lower optimum.
bool NonlinearRun::pass_again(const GivenNonlinearProgram& program, NonlinearFunctions& functions, MajorRules rules)
{
    const Outcome outcome = result_.outcome;
    const bool is_stuck = outcome == Outcome::no_progress || outcome == Outcome::inexact ||
                          outcome == Outcome::inaccurate || hides_slope();
    rules.most_majors -= result_.majors;
    if (!(is_stuck || outcome == Outcome::optimal || outcome == Outcome::infeasible) || rules.most_majors <= 0)
        return false;
    WorkingProblem problem(program, functions);
    const auto finds_units = [&](bool scales_all, SimplexMonitor& monitor) {
        const Outcome found = result_.outcome;
        if (choose_units(problem, scales_all, monitor)) return true;
        // Estimated derivatives that have no values there don't spoil what was found.
        if (result_.outcome == Outcome::undefined) result_.outcome = found;
        return false;
    };
    struct : SimplexMonitor {
    } silent;
    const bool doubts = functions.doubt_sizes();
    if (!is_stuck && !finds_units(false, silent)) return false;
    const bool has_slope = !is_stuck && doubts && functions.has_found_slope();
    if (has_slope) result_.outcome = Outcome::no_progress;
    const bool scales_all = is_stuck || problem.has_other_units(units_);
    if (!scales_all && !has_slope) return false;
    if (scales_all && !finds_units(true, monitor_)) return false;
    const Found first = found();
    if (!first.arrays) return result_.outcome = Outcome::no_memory, false;
    pass(problem, rules);
    const Integer majors = result_.majors += first.result.majors;
    if (keeps_last(first)) return result_.outcome == Outcome::optimal && is_below(first.result);
    result_.majors = majors;
    const Evaluation answer = functions.evaluate(arrays_.x, at_);
    if (answer != Evaluation::done) result_.outcome = outcome_of(answer);
    return false;
}

bool NonlinearRun::is_below(const NonlinearResult& other) const
{
    const double sign = result_.only_feasible ? 1.0 : rules_.major.search.sign;
    return sign * (result_.objective - other.objective) < 0.0;
}

// An optimal result comes first, then a feasible one; among equals the lower one, and beside the rows the nearer one.
// But no worse one replaces a point that only the last digits of the functions keep beside the rows, and without
// nonlinear rows a clearly lower point comes first.
bool NonlinearRun::is_better_than(const NonlinearResult& other) const
{
    if (result_.outcome == Outcome::stopped || result_.outcome == Outcome::no_memory) return true;
    if (result_.outcome == Outcome::undefined) return false;
    constexpr double clearly = 1e-3;  // worse: more than violations by last digits gain
    const bool is_lower = is_below(other);
    const NonlinearResult &lower = is_lower ? result_ : other, &higher = is_lower ? other : result_;
    if (lower.nearly_feasible && (p_.ncnln == 0 || higher.outcome != Outcome::optimal) &&
        std::fabs(higher.objective - lower.objective) > clearly * (1.0 + std::fabs(lower.objective)))
        return is_lower;
    const auto rank = [](const NonlinearResult& r) { return r.outcome == Outcome::optimal ? 2 : r.feasible ? 1 : 0; };
    if (rank(result_) != rank(other)) return rank(result_) > rank(other);
    return result_.feasible ? is_lower : result_.infeasibility <= other.infeasibility;
}

// Returns to what was found first, unless the last result is better.
bool NonlinearRun::keeps_last(const Found& first)
{
    if (is_better_than(first.result)) return true;
    take_back(first);
    return false;
}

void NonlinearRun::take_back(const Found& first)
{
    const Integer iterations = result_.iterations;  // of all passes
    result_ = first.result;
    result_.iterations = iterations;
    first.arrays.restore();
}

Evaluation NonlinearRun::return_to(const Copy& start)
{
    start.restore();
    return functions_.evaluate_all(arrays_.x, at_);
}

// Takes x from the start, where the functions are known, to a feasible point, if one is found without the objective.
// may_hold receives whether all rows can hold at once, as far as this tells.
Evaluation NonlinearRun::begin_on_rows(const Copy& start, bool& may_hold)
{
    const double slopes = std::min(absolute_sum(p_.nonln, at_.g), 1.0);  // huge ones, as of exp x, tell nothing
    monitor_.feasibility_begins();
    make_feasible();
    result_.only_feasible = false;
    if (result_.outcome == Outcome::stopped) return Evaluation::stopped;
    may_hold = result_.outcome != Outcome::infeasible;
    if (result_.outcome != Outcome::optimal) return return_to(start);
    const Evaluation answer = functions_.evaluate_all(arrays_.x, at_);
    // The point nearest to 0 may be a dead end itself: the largest box from a given sheet can't begin there.
    const bool is_dead_end = answer == Evaluation::done && absolute_sum(p_.nonln, at_.g) < lost_slopes * slopes;
    return is_dead_end ? return_to(start) : answer;
}

// Where violations are least nearby they may vanish elsewhere, and the first step may have led astray, since it is
// taken before any multiplier is known. With care, the run begins anew from the start, or after an end beside the rows
// from a feasible point, if one is found without the objective. What it has found already stays unless this is better.
void NonlinearRun::begin_anew(const Copy& start)
{
    const Found first = found();
    result_.outcome = Outcome::no_memory;
    if (!first.arrays) return;
    Evaluation answer = return_to(start);
    // Where the functions have changed their answers, another run would solve another problem.
    if (answer == Evaluation::done && !is_repeated(f_at_start_, at_.f, rules_.major.search.f_precision))
        answer = Evaluation::undefined;
    bool may_hold = true;
    if (answer == Evaluation::done && !first.result.feasible) answer = begin_on_rows(start, may_hold);
    result_.outcome = outcome_of(answer);
    MajorRules rules = rules_.major;
    rules.search.is_cautious = true;
    if (answer == Evaluation::done) run_passes(p_, functions_, rules);
    keeps_last(first);
    if (!may_hold && !result_.feasible && result_.outcome == Outcome::no_progress)
        result_.outcome = Outcome::infeasible;
}

// The feasible point that is nearest to 0. Where the way there ends beside the rows, any near the start, or else near
// the other one.
void NonlinearRun::make_feasible()
{
    const Copy start(arrays_, p_);
    result_.only_feasible = true;
    result_.outcome = Outcome::no_memory;
    if (!start) return;
    GivenNonlinearProgram program = p_.without_objective();
    find_feasible_point(program);
    program.nonln = 0;
    for (const bool elsewhere : {false, true}) {
        if (result_.feasible || !gave_up() || (elsewhere && !may_go_elsewhere_)) return;
        const Found first = found();
        if (!first.arrays) return;
        start.restore();
        if (elsewhere && (!go_elsewhere() || start.has_same_x())) return take_back(first);
        find_feasible_point(program);
        keeps_last(first);
    }
}

void NonlinearRun::find_feasible_point(const GivenNonlinearProgram& program)
{
    NonlinearFunctions functions = functions_.without_objective(program);
    result_.outcome = Outcome::no_memory;
    if (!functions) return;
    MajorRules rules = rules_.major;
    rules.search.sign = 1.0;
    rules.elastic_weight = 1.0;
    const Evaluation answer = functions.evaluate_all(arrays_.x, at_);
    if (answer == Evaluation::done) run_passes(program, functions, rules);
    else result_.outcome = outcome_of(answer);
    functions_.constraint_calls += functions.constraint_calls;
    functions_.stop_flag = functions.stop_flag;
    switch (result_.outcome) {
        case Outcome::inexact:
        case Outcome::no_progress:
        case Outcome::superbasic_limit:
            if (result_.feasible) result_.outcome = Outcome::optimal;
            break;
        default:
            break;
    }
}

// ---- The results ----

// The rows at x, and the objective that the program has.
void NonlinearRun::take_rows(const GivenNonlinearProgram& program)
{
    double* const row = arrays_.x + p_.n;
    p_.find_linear_part(arrays_.x, row);
    result_.linear_objective = program.iobj > 0 ? row[program.iobj - 1] : 0.0;
    result_.objective = result_.linear_objective;
    if (!result_.linear_feasible) return;
    for (Integer i = 0; i < p_.ncnln; ++i) row[i] += at_.c[i];
    if (program.nonln > 0) result_.objective += at_.f;
}

// The values of the last call replace those by which the run was judged: a solution must have the same.
void NonlinearRun::finish_functions()
{
    const double f = at_.f;
    std::copy_n(at_.c, p_.ncnln, judged_);
    const Evaluation answer = functions_.finish(arrays_.x, at_);
    const auto same = [this](double a, double b) { return is_repeated(a, b, rules_.major.search.f_precision); };
    const bool is_same = (result_.only_feasible || p_.nonln == 0 || same(f, at_.f)) &&
                         std::equal(judged_, judged_ + p_.ncnln, at_.c, same);
    if (answer == Evaluation::stopped) result_.outcome = Outcome::stopped;
    else if (result_.outcome == Outcome::optimal && (answer != Evaluation::done || !is_same))
        result_.outcome = Outcome::undefined;
}

// The caller may leave out what stands for the derivatives of the functions.
bool NonlinearRun::linear_part_is_finite() const
{
    for (Integer j = 0; j < p_.n; ++j)
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k)
            if (!p_.is_jacobian(j, k) && !is_finite(p_.a[k])) return false;
    return true;
}

NonlinearResult NonlinearRun::run()
{
    const Integer n = p_.n, m = p_.m;
    const std::int64_t elements = p_.ka[n];
    const bool fits = std::max(2 * (elements + n), std::int64_t{n} + 3 * std::int64_t{m} + elements) < INT32_MAX / 2;
    if (!memory_ || !functions_ || !fits) return result_;
    std::fill_n(arrays_.gradient, n, 0.0);
    std::fill_n(at_.c, p_.ncnln, 0.0);
    std::fill_n(at_.jacobian, p_.jacobian_elements(), 0.0);
    if (!rules_.warm) {
        std::fill_n(arrays_.multipliers, n + m, 0.0);
        std::fill_n(arrays_.state + n, m, 3);
    }
    if (!linear_part_is_finite()) {
        result_.outcome = Outcome::inaccurate;
        return result_;
    }
    if (std::any_of(arrays_.x, arrays_.x + n, [](double x) { return x != x; })) {
        result_.outcome = Outcome::undefined;
        return result_;
    }
    if (begin() && begin_nonlinear_rows()) {
        if (rules_.only_feasible) make_feasible();
        else optimise();
    } else {
        take_rows(p_);
    }
    if (!rules_.only_feasible) return_if_worse();
    if (result_.linear_feasible && result_.outcome != Outcome::stopped && result_.outcome != Outcome::undefined &&
        result_.outcome != Outcome::no_memory)
        finish_functions();
    take_rows(p_);
    if (result_.outcome == Outcome::optimal &&
        !(is_finite(result_.objective) && all_finite(n + m, arrays_.x) && all_finite(n + m, arrays_.multipliers)))
        result_.outcome = Outcome::inaccurate;
    return result_;
}

}  // namespace

NonlinearResult solve(const GivenNonlinearProgram& program, const NonlinearRules& rules, NonlinearFunctions& functions,
                      const NonlinearSolution& arrays, NonlinearMonitor& monitor, const LinePrinter& verification)
{
    return NonlinearRun(program, rules, functions, arrays, monitor, verification).run();
}

}  // namespace xel::optim::sparse
