#include "optim/sparse_qp/program_solver.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "optim/sparse_qp/crash.hpp"
#include "optim/sparse_qp/dual_simplex.hpp"
#include "optim/sparse_qp/program_summary.hpp"
#include "optim/sparse_qp/scaling.hpp"
#include "random/generator.hpp"

namespace xel::optim::sparse {
namespace {

// H of the scaled variables.
class ScaledQuadratic final : public Quadratic {
public:
    ScaledQuadratic(Quadratic* caller, const double* scale, double work[]) : caller_(caller), scale_(scale), work_(work)
    {
    }
    Integer columns() const override { return caller_ == nullptr ? 0 : caller_->columns(); }
    bool is_pure() const override { return true; }
    void multiply(const double v[], double hv[]) override
    {
        const Integer count = columns();
        for (Integer j = 0; j < count; ++j) work_[j] = v[j] * scale_[j];
        caller_->multiply(work_, hv);
        for (Integer j = 0; j < count; ++j) hv[j] *= scale_[j];
    }

private:
    Quadratic* const caller_;
    const double* const scale_;
    double* const work_;
};

class Solver {
public:
    Solver(const GivenProgram& given, const SolverRules& rules, double x[], Integer state[], double multipliers[],
           SimplexMonitor& monitor)
        : given_(given),
          rules_(rules),
          x_(x),
          state_(state),
          multipliers_(multipliers),
          monitor_(monitor),
          n_(given.n),
          m_(given.m),
          all_(given.n + given.m),
          most_superbasics_(std::min(rules.most_superbasics, given.n)),
          memory_(array(value_, given.ka[given.n]), array(row_, given.ka[given.n]),
                  array(start_, std::ptrdiff_t{n_} + 1), array(lower_, all_), array(upper_, all_),
                  array(scaled_x_, all_), array(status_, all_), array(listed_, std::ptrdiff_t{all_} + 1),
                  array(scale_, all_), array(kind_, m_), array(mark_, m_), array(row_lower_, std::ptrdiff_t{m_} + 1),
                  array(row_upper_, std::ptrdiff_t{m_} + 1), array(work_, n_))
    {
    }
    SolverResult run();

private:
    void copy_program();
    void take_start();
    bool has_start();
    Integer sections() const { return pricing_sections(rules_.iterations.sections, n_, m_); }
    void find_slopes(double slope[]) const;
    bool scale();
    void choose_start();
    void tidy_states();
    Halt find_basis_dually(Basis& basis, Iterations& iterations, DualEnding& ending);
    ProgramEnding run_phases(QuadraticIterations& iterations, bool has_basis);
    Halt satisfy_equalities(QuadraticIterations& iterations);
    void free_variables_between();
    ProgramEnding iterate(Basis& basis, QuadraticIterations& iterations, Integer& most_iterations);
    double violation(Integer j) const { return std::max({lower_[j] - scaled_x_[j], scaled_x_[j] - upper_[j], 0.0}); }
    double amount(Integer j) const;
    bool shows_hidden_amounts(ProgramEnding ending);
    void measure_amounts_in(double unit);
    void count_violations(SolverResult& result) const;
    void finish(QuadraticIterations& iterations, SolverResult& result);
    void summarise(const QuadraticIterations& iterations, const SolverResult& result, double linear, double quadratic);

    const GivenProgram& given_;
    const SolverRules& rules_;
    double* const x_;
    Integer* const state_;
    double* const multipliers_;
    SimplexMonitor& monitor_;
    const Integer n_, m_, all_, most_superbasics_;

    double* value_;
    Integer *row_, *start_;
    double *lower_, *upper_, *scaled_x_;
    Status* status_;
    Integer* listed_;
    double* scale_;
    RowKind* kind_;
    Integer* mark_;
    double *row_lower_, *row_upper_, *work_;
    WorkArrays memory_;
    Program p_{};
    Integer equalities_ = 0;
};

void Solver::copy_program()
{
    std::copy_n(given_.a, given_.ka[n_], value_);
    std::copy_n(given_.ka, n_ + 1, start_);
    for (Integer k = 0; k < given_.ka[n_]; ++k) row_[k] = given_.ha[k] - 1;
    std::copy_n(given_.bl, all_, lower_);
    std::copy_n(given_.bu, all_, upper_);
    std::fill_n(scale_, all_, 1.0);
    p_.a = {m_, n_, value_, row_, start_};
    p_.lower = lower_;
    p_.upper = upper_;
    p_.x = scaled_x_;
    p_.status = status_;
    p_.listed = listed_;
    // In other units a finite bound may lie beyond where the caller has none.
    for (Integer j = 0; j < all_; ++j) {
        if (lower_[j] <= -rules_.infinity) lower_[j] = -HUGE_VAL;
        if (upper_[j] >= rules_.infinity) upper_[j] = HUGE_VAL;
    }
    p_.infinity = HUGE_VAL;
    if (given_.iobj > 0) p_.objective = n_ + given_.iobj - 1;
    p_.sign = rules_.maximises ? -1.0 : 1.0;
    if (given_.quadratic != nullptr) p_.nonlinear = given_.quadratic->columns();
    find_row_kinds(p_, kind_);
    equalities_ = static_cast<Integer>(std::count(kind_, kind_ + m_, RowKind::equality));
}

// H times random numbers shows what the variables do in it. H often stands for differences, in which regular ones
// cancel, as those of next_factor() do.
void Solver::find_slopes(double slope[]) const
{
    const Integer columns = given_.quadratic->columns();
    random::Generator random_numbers;
    random_numbers.seed(0);
    std::generate_n(work_, columns, [&] { return random_numbers.next(); });
    given_.quadratic->multiply(work_, slope);
    // A variable's unit stands in H twice.
    std::transform(slope, slope + columns, slope, [](double s) { return std::sqrt(std::fabs(s)); });
}

bool Solver::scale()
{
    double *unit, *slope;
    const WorkArrays memory(array(unit, std::ptrdiff_t{all_} + 1), array(slope, n_));
    if (!memory) return false;
    ScalingProblem problem{p_.a, kind_, lower_, upper_, rules_.infinity, rules_.scale_tolerance};
    // Where no element may be a rounding error, the product is spared.
    if (given_.quadratic != nullptr && may_have_errors(problem, unit)) {
        find_slopes(slope);
        problem.slope = std::span(slope, given_.quadratic->columns());
    }
    find_scales(problem, scale_, {unit, row_lower_, row_upper_}, monitor_);
    monitor_.scales_listed(m_, scale_ + n_, n_, scale_);
    for (Integer j = 0; j < n_; ++j)
        for (Integer k = start_[j]; k < start_[j + 1]; ++k) value_[k] *= scale_[j] / scale_[n_ + row_[k]];
    for (Integer j = 0; j < all_; ++j) {
        scaled_x_[j] /= scale_[j];
        if (p_.has_lower(j)) lower_[j] /= scale_[j];
        if (p_.has_upper(j)) upper_[j] /= scale_[j];
    }
    if (p_.objective != none) p_.scale = scale_[p_.objective];
    return true;
}

void Solver::take_start()
{
    for (Integer j = 0; j < all_; ++j) scaled_x_[j] = x_[j] / scale_[j];
    for (Integer j = 0; j < n_; ++j) scaled_x_[j] = std::min(std::max(scaled_x_[j], lower_[j]), upper_[j]);
}

// The point of the bounds that is nearest to zero is none, unless it satisfies the rows.
bool Solver::has_start()
{
    for (Integer j = 0; j < n_; ++j)
        if (scaled_x_[j] != std::min(std::max(0.0, lower_[j]), upper_[j])) return true;
    compute_slacks(p_);
    for (Integer j = n_; j < all_; ++j)
        if (std::max(lower_[j] - scaled_x_[j], scaled_x_[j] - upper_[j]) > rules_.iterations.feasibility) return false;
    return true;
}

// Chooses the start from the caller's codes, where those from 4 on stand for 0 and 1.
void Solver::choose_start()
{
    for (Integer j = 0; j < all_; ++j) {
        const Integer code = state_[j] < 0 ? 0 : state_[j] > 3 ? state_[j] - 4 : state_[j];
        status_[j] = static_cast<Status>(code);
    }
    if (!rules_.warm) {
        std::fill_n(scaled_x_ + n_, m_, 0.0);
        crash(rules_.crashes ? CrashRows::linear : CrashRows::slacks_only, p_, kind_, 0, rules_.crash_tolerance, mark_,
              monitor_);
    }
    tidy_states();
}

// At most m variables are basic, slacks preferred, and nonbasic ones stand on the bounds they are near.
void Solver::tidy_states()
{
    if (p_.objective != none) status_[p_.objective] = Status::basic;
    Integer basics = 0, superbasics = 0;
    for (Integer k = 0; k < all_; ++k) {
        const Integer j = k < m_ ? n_ + k : k - m_;
        if (status_[j] == Status::basic && ++basics > m_) status_[j] = Status::at_lower;
        if (status_[j] != Status::superbasic) continue;
        if (superbasics < most_superbasics_) listed_[m_ + superbasics++] = j;
        else status_[j] = Status::at_lower;
    }
    if (basics != m_) monitor_.wrong_number_of_basics(basics, m_);
    p_.superbasics = superbasics;
    // A start that is this large a part of what stands for infinity counts as none.
    constexpr double far_away = 0.1;
    for (Integer j = 0; j < all_; ++j) {
        double& x = scaled_x_[j];
        if (!(std::fabs(x) < far_away * rules_.infinity)) x = 0.0;
        if (!is_nonbasic(status_[j])) continue;
        x = std::min(std::max(x, lower_[j]), upper_[j]);
        constexpr double near = 1e-4;  // where amounts are about 1; a start needn't be exact
        const double nearest = upper_[j] - x < x - lower_[j] ? upper_[j] : lower_[j];
        if (std::fabs(x - nearest) <= near) x = nearest;
        status_[j] = p_.place(j);
    }
}

// ---- The phases ----

// The iterations that follow can go on from the last basis in any case but trouble. None are set aside for them: where
// costs are equal, the dual method may take many times its usual number, and they would need more than it still does.
Halt Solver::find_basis_dually(Basis& basis, Iterations& iterations, DualEnding& ending)
{
    double* cost;
    const WorkArrays memory(array(cost, all_));
    if (!memory) return ProgramEnding::no_memory;
    for (Integer j = 0; j < all_; ++j) cost[j] = p_.sign * p_.cost(j);
    for (Integer i = 0; i < m_; ++i) listed_[i] = n_ + i;
    const Integer most = rules_.iterations.most_iterations - iterations.iterations;
    // Both a tenth of what the iterations that go on from here ask for, by their usual tolerance.
    constexpr double stricter = 0.1, optimality = 1e-7;
    const DualRules rules{stricter * rules_.iterations.feasibility, optimality, most, iterations.iterations};
    const DualResult result = solve_dual(p_, cost, rules, basis, monitor_);
    iterations.iterations += result.iterations;
    ending = result.ending;
    if (ending == DualEnding::no_memory) return ProgramEnding::no_memory;
    for (Integer j = 0; j < all_; ++j) status_[j] = p_.place(j);
    for (Integer k = 0; k < m_; ++k) status_[listed_[k]] = Status::basic;
    if (result.ending == DualEnding::optimal && equalities_ > 0)
        monitor_.equalities_satisfied(iterations.iterations, equalities_);
    return {};
}

// First the equalities alone, with the other rows free to keep their residuals.
Halt Solver::satisfy_equalities(QuadraticIterations& iterations)
{
    std::copy_n(lower_ + n_, m_, row_lower_);
    std::copy_n(upper_ + n_, m_, row_upper_);
    for (Integer i = 0; i < m_; ++i) {
        if (kind_[i] == RowKind::equality) continue;
        lower_[n_ + i] = -HUGE_VAL;
        upper_[n_ + i] = HUGE_VAL;
        if (is_nonbasic(status_[n_ + i])) status_[n_ + i] = Status::between;  // it may move either way
    }
    const ProgramEnding ending = iterations.run(Aim::feasible_equalities);
    const bool goes_on = ending == ProgramEnding::optimal;
    for (Integer i = 0; i < m_; ++i) {
        if (kind_[i] == RowKind::equality) continue;
        lower_[n_ + i] = row_lower_[i];
        upper_[n_ + i] = row_upper_[i];
        Status& status = status_[n_ + i];
        if (!is_nonbasic(status)) continue;
        if (goes_on) p_.release(n_ + i);
        else status = p_.place(n_ + i);  // moved to a bound, it would no longer be what the variables make of the row
    }
    if (goes_on) return {};
    return ending;
}

void Solver::free_variables_between()
{
    p_.superbasics = 0;
    for (Integer j = 0; j < n_ && p_.superbasics < most_superbasics_; ++j) {
        if (status_[j] != Status::between) continue;
        status_[j] = Status::superbasic;
        listed_[m_ + p_.superbasics++] = j;
    }
}

// has_basis: that of the dual method, which has dealt with the rows already.
ProgramEnding Solver::run_phases(QuadraticIterations& iterations, bool has_basis)
{
    const auto place_nonbasics = [&] {
        for (Integer j = 0; j < all_; ++j)
            if (is_nonbasic(status_[j])) p_.release(j);  // off its bound where the crash computed it anew
    };
    for (Integer k = 0; k < p_.superbasics; ++k) status_[listed_[m_ + k]] = Status::between;
    p_.superbasics = 0;
    place_nonbasics();
    const bool crashed = !has_basis && !rules_.warm;
    if (!has_basis && equalities_ > 0 && (crashed || rules_.equalities_first)) {
        if (const Halt halt = satisfy_equalities(iterations)) return *halt;
        monitor_.equalities_satisfied(iterations.iterations, equalities_);
    }
    if (crashed && equalities_ < m_ && rules_.crashes) {
        for (Integer j = 0; j < all_; ++j)
            if (status_[j] == Status::between) status_[j] = Status::at_lower;  // none is preferred
        crash(CrashRows::linear_inequalities, p_, kind_, 0, rules_.crash_tolerance, mark_, monitor_);
        place_nonbasics();
    }
    if (given_.aim() != Aim::quadratic) return iterations.run(given_.aim());
    const ProgramEnding ending = iterations.run(Aim::feasible_start);
    if (ending != ProgramEnding::optimal) return ending;
    free_variables_between();
    return iterations.run_quadratic();
}

// The dual method needs no start and is usually faster, so that a large linear program is left to it unless the
// caller's start is a good one: then the primal method takes no more than two iterations for each row. A quadratic
// objective often has its minimum far from the vertex that the dual method would find.
ProgramEnding Solver::iterate(Basis& basis, QuadraticIterations& iterations, Integer& most_iterations)
{
    const bool can_go_dually = !rules_.warm && all_ >= rules_.dual_from && given_.aim() != Aim::quadratic;
    const bool begins_here = !can_go_dually || has_start();
    if (begins_here) choose_start();
    monitor_.iterations_begin();
    if (begins_here) {
        if (can_go_dually)
            most_iterations = static_cast<Integer>(std::min<std::int64_t>(most_iterations, 2 * std::int64_t{m_}));
        const ProgramEnding ending = run_phases(iterations, false);
        const bool may_go_on = iterations.iterations < rules_.iterations.most_iterations;
        if (ending != ProgramEnding::iteration_limit || !may_go_on) return ending;
        most_iterations = rules_.iterations.most_iterations;
    }
    DualEnding ending{};
    if (const Halt halt = find_basis_dually(basis, iterations, ending)) return *halt;
    if (ending != DualEnding::trouble) return run_phases(iterations, true);
    take_start();
    choose_start();
    return run_phases(iterations, false);
}

// ---- Where the feasibility tolerance doesn't suit the amounts ----

// How much there is of a variable. A fixed one has no scale: it counts by no more than it does in any row that isn't
// free.
double Solver::amount(Integer j) const
{
    if (lower_[j] != upper_[j]) return std::fabs(scaled_x_[j]);
    double most = 0.0;
    p_.a.each(j, [&](Integer i, double element) {
        if (kind_[i] != RowKind::free) most = std::max(most, std::fabs(element * scaled_x_[j]));
    });
    return std::min(most, std::fabs(scaled_x_[j]));
}

// Where somebody measures micrometres in metres, the tolerance takes all for nothing: a bound may be missed by as much
// as there is. Then all amounts are measured in the largest one.
bool Solver::shows_hidden_amounts(ProgramEnding ending)
{
    const bool is_feasible =
        ending == ProgramEnding::optimal || ending == ProgramEnding::weak || ending == ProgramEnding::unbounded;
    if (!is_feasible || !rules_.adapts_feasibility) return false;
    double largest = 0.0, most = 0.0;
    for (Integer j = 0; j < all_; ++j) {
        most = std::max(most, violation(j));
        largest = std::max(largest, violation(j) + (j < n_ ? amount(j) : 0.0));
    }
    // A tenfold tolerance leaves alone what is only a little less than 1. And rounding errors may be all there is of a
    // right side that should be 0.
    const bool is_hidden = most > 10.0 * rules_.iterations.feasibility * largest && most > negligible;
    if (is_hidden) measure_amounts_in(largest);
    return is_hidden;
}

// The elements stay as they are when all variables and rows are scaled alike.
void Solver::measure_amounts_in(double unit)
{
    for (Integer j = 0; j < all_; ++j) {
        scale_[j] *= unit;
        scaled_x_[j] /= unit;
        lower_[j] /= unit;
        upper_[j] /= unit;
    }
    p_.scale *= unit;
}

// ---- The results ----

// In the caller's units, and of all rows: the iterations may have ended when they looked at the equalities alone.
void Solver::count_violations(SolverResult& result) const
{
    for (Integer j = 0; j < all_; ++j) {
        if (!(violation(j) > rules_.iterations.feasibility)) continue;
        ++result.infeasible;
        result.infeasibility += violation(j) * scale_[j];
    }
}

void Solver::finish(QuadraticIterations& iterations, SolverResult& result)
{
    const bool feasible = iterations.infeasible == 0;
    result.iterations = iterations.iterations;
    result.superbasics = p_.superbasics;
    if (!feasible) count_violations(result);

    const Integer columns = given_.quadratic == nullptr ? 0 : given_.quadratic->columns();
    const double sign = feasible && rules_.maximises ? -1.0 : 1.0;
    double* const reduced_costs = iterations.reduced_costs;
    for (Integer j = 0; j < all_; ++j) {
        // Variables on a bound get the caller's bound exactly.
        x_[j] = scaled_x_[j] == lower_[j] ? given_.bl[j]
              : scaled_x_[j] == upper_[j] ? given_.bu[j]
                                          : scaled_x_[j] * scale_[j];
        state_[j] = static_cast<Integer>(as_callers_see(status_[j]));
        reduced_costs[j] = j >= n_ ? iterations.duals[j - n_] : -p_.a.times(j, iterations.duals);
        if (feasible && j < columns) reduced_costs[j] += p_.sign * iterations.slope[j];
        multipliers_[j] = sign * reduced_costs[j] / scale_[j] + 0.0;  // no -0
    }
    if (given_.iobj > 0) {
        // What the iterations made of the objective bears the rounding errors of all larger values before.
        x_[p_.objective] = 0.0;
        for (Integer j = 0; j < n_; ++j) x_[p_.objective] += given_.cost(j) * x_[j];
    }
    if (given_.aim() != Aim::feasible_point) {
        double quadratic = 0.0;
        if (columns > 0) given_.quadratic->multiply(x_, work_);
        for (Integer j = 0; j < columns; ++j) quadratic += 0.5 * x_[j] * work_[j];
        const double linear = p_.objective == none ? 0.0 : x_[p_.objective];
        result.objective = linear + quadratic;
        if (monitor_.wants_summary()) summarise(iterations, result, linear, quadratic);
    }
    const bool succeeded = result.ending == ProgramEnding::optimal || result.ending == ProgramEnding::weak;
    if (succeeded && !(is_finite(result.objective) && all_finite(all_, x_) && all_finite(all_, multipliers_)))
        result.ending = ProgramEnding::inaccurate;
    monitor_.solution(
        {result.ending, feasible, x_, state_, multipliers_, scale_, work_, columns, iterations.dual_norm});
}

void Solver::summarise(const QuadraticIterations& iterations, const SolverResult& result, double linear,
                       double quadratic)
{
    ProgramSummary summary{};
    summary.iterations = result.iterations;
    summary.infeasible = result.infeasible;
    summary.infeasibility = result.infeasibility;
    summary.superbasics = result.superbasics;
    summary.degenerate = iterations.degenerate;
    summary.objective = result.objective;
    summary.linear = linear;
    summary.quadratic = quadratic;
    for (Integer j = 0; given_.quadratic != nullptr && j < given_.quadratic->columns(); ++j)
        summary.basic_quadratics += status_[j] == Status::basic;
    summary.scales = rules_.scales;
    summary.scaled = describe_solution(p_, scaled_x_, lower_, upper_, iterations.duals, iterations.reduced_costs);
    summary.unscaled = describe_solution(p_, x_, given_.bl, given_.bu, multipliers_ + n_, multipliers_);
    monitor_.summary(summary);
}

SolverResult Solver::run()
{
    if (!memory_) return {ProgramEnding::no_memory};
    // A column that isn't finite would never enter the basis, and so never be noticed.
    if (!all_finite(given_.ka[n_], given_.a)) return {ProgramEnding::inaccurate};
    copy_program();
    monitor_.sections(rules_.iterations.sections, sections());
    if (monitor_.wants_summary()) monitor_.statistics(describe_matrix(p_, kind_));
    monitor_.start(rules_.warm);
    take_start();
    if (rules_.scales && !scale()) return {ProgramEnding::no_memory};

    double* quadratic_work;
    const Integer columns = given_.quadratic == nullptr ? 0 : given_.quadratic->columns();
    const WorkArrays more(array(quadratic_work, columns));
    if (!more) return {ProgramEnding::no_memory};
    ScaledQuadratic quadratic(given_.quadratic, scale_, quadratic_work);
    Basis basis(p_, most_superbasics_, monitor_);
    basis.factors.settings = rules_.factors;
    basis.most_tries = rules_.most_tries;
    SimplexRules iteration_rules = rules_.iterations;
    iteration_rules.sections = sections();
    QuadraticIterations iterations(p_, basis, iteration_rules, most_superbasics_, quadratic, monitor_);
    if (!basis.begin(rules_.memory) || !iterations.has_memory()) return {ProgramEnding::no_memory};

    SolverResult result{ProgramEnding::optimal};
    result.ending = iterate(basis, iterations, iteration_rules.most_iterations);
    iteration_rules.most_iterations = rules_.iterations.most_iterations;
    constexpr int most_tries = 10;  // each shows amounts that are up to 1e6 times smaller
    for (int tries = 0; tries < most_tries && shows_hidden_amounts(result.ending); ++tries) {
        iterations.forget_factor();
        result.ending = run_phases(iterations, true);
    }
    finish(iterations, result);
    return result;
}

}  // namespace

Integer pricing_sections(Integer asked, Integer n, Integer m)
{
    const Integer longer = std::max(n, m);
    return longer / asked < 10 ? longer / std::min(10, longer) : asked;
}

SolverResult solve(const GivenProgram& given, const SolverRules& rules, double x[], Integer state[],
                   double multipliers[], SimplexMonitor& monitor)
{
    return Solver(given, rules, x, state, multipliers, monitor).run();
}

}  // namespace xel::optim::sparse
