/*
 * Moves the start of a nonlinear program onto its linear rows and gives it a basis, and later fits
 * the nonlinear rows into both. Start works on a copy, scaled if the rules ask for it, in which
 * the nonlinear rows are free. It solves for the linear rows, then either goes back towards the
 * wanted nonlinear variables or, where the rows conflict, minimises the violations. These solves
 * share p_.x, state_ and the iteration count in result_, so that one goes on from another.
 * include_nonlinear_rows needs function values at the point found, so it comes after
 * approach_linear_rows and an evaluation.
 */
#include "optim/sparse_nlp/linear_start.hpp"

#include <algorithm>
#include <cmath>

#include "optim/options/precision_powers.hpp"
#include "optim/sparse_nlp/elastic_bounds.hpp"
#include "optim/sparse_nlp/program_copy.hpp"
#include "optim/sparse_nlp/program_scales.hpp"
#include "random/generator.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer basic = 3;

// The codes from 4 on are for nonbasic variables that a crash leaves alone.
void take_states(Integer count, const Integer code[], Status status[])
{
    std::transform(code, code + count, status, [](Integer c) { return static_cast<Status>(std::min(c, 4)); });
}
// Returns the states as callers may have them: whether a nonbasic variable stands on a bound is seen by its value.
void return_states(Integer count, const Status status[], Integer code[])
{
    std::transform(status, status + count, code, [](Status s) { return static_cast<Integer>(as_callers_see(s)); });
}

// Serves for one run: result_ adds up iterations and distances and nothing sets it back. In arrays
// of length all_ the variables come first, so row i stands at n_ + i.
class Start {
public:
    Start(const GivenNonlinearProgram& program, const StartRules& rules, NonlinearMonitor& monitor)
        : given_(program),
          rules_(rules),
          monitor_(monitor),
          n_(program.n),
          m_(program.m),
          all_(program.n + program.m),
          smooth_(program.nonlinear_variables()),
          copy_(program, rules.simplex.infinity),
          p_(copy_.program),
          memory_(array(scale_, all_), array(lower_, all_), array(upper_, all_), array(wanted_, smooth_),
                  array(kept_x_, all_), array(kept_state_, all_), array(state_, all_), array(multipliers_, all_),
                  array(mark_, m_))
    {
    }
    LinearStart run(double x[], Integer state[], double multipliers[]);

private:
    void take_point(const double x[], const Integer state[]);
    bool scale();
    void crash_rows(CrashRows rows);
    void find_basis();
    void hold_nonlinear_variables(bool holds);  // where the caller wants them
    bool has(RowKind kind) const;               // among the linear rows
    void reach_rows();
    bool satisfy_rows();
    bool meet_bounds();
    void minimise_violation();
    void return_to_wanted_point();
    void return_point(double x[], Integer state[], double multipliers[]);

    // Pairs the copy's elements and present bounds with the caller's pattern, which scaling
    // doesn't change.
    GivenProgram program() const { return {n_, m_, p_.a.value, given_.ha, given_.ka, p_.lower, p_.upper, 0, nullptr}; }
    SolverRules rules_of_iterations() const;

    const GivenNonlinearProgram& given_;
    const StartRules& rules_;
    NonlinearMonitor& monitor_;
    const Integer n_, m_, all_, smooth_;

    ProgramCopy copy_;
    Program& p_;
    double *scale_, *lower_, *upper_;  // lower_, upper_: the bounds, where p_ has others for a while
    double *wanted_, *kept_x_;         // wanted_: the caller's point
    Integer *kept_state_, *state_;
    double* multipliers_;
    Integer* mark_;
    const WorkArrays memory_;
    LinearStart result_{{ProgramEnding::optimal}};
};

// ---- The caller's start ----

void Start::take_point(const double x[], const Integer state[])
{
    // For scales and a basis something must stand for the derivatives: the same numbers in each run.
    random::Generator random_numbers;
    random_numbers.seed(0);
    copy_.set_jacobian([&] { return random_numbers.next(); });
    // Without bounds the nonlinear rows can't restrict the variables by their random elements.
    std::fill_n(p_.lower + n_, given_.ncnln, -p_.infinity);
    std::fill_n(p_.upper + n_, given_.ncnln, p_.infinity);
    // For a crash only the states of the variables count as wishes; those of the rows begin at 0.
    for (Integer j = 0; j < all_; ++j) state_[j] = j < n_ || rules_.warm ? state[j] : 0;
    for (Integer j = 0; j < n_; ++j) {
        // A value of a tenth of infinity or more, or NaN, is taken as 0 and then brought within
        // the bounds: with infinity 1e20 and bounds 2 and 8, 5e19 becomes 0 and then 2.
        const bool counts = std::fabs(x[j]) < 0.1 * given_.infinity;
        p_.x[j] = std::min(std::max(counts ? x[j] : 0.0, p_.lower[j]), p_.upper[j]);
    }
    // The caller's values of the rows aren't those of rows in which numbers stand for derivatives.
    compute_slacks(p_);
    // iobj counts from 1, and 0 means that there is no objective row: row 3 has its slack at n_ +
    // 2.
    if (given_.iobj > 0) state_[n_ + given_.iobj - 1] = basic;
    // return_point multiplies and divides by these whether or not scale() was called.
    std::fill_n(scale_, all_, 1.0);
}

// False means a lack of memory. The choice looks at the elements, so take_point must have filled
// them in.
bool Start::scale()
{
    const ScalingRules rules{rules_.scales_all, rules_.simplex.scale_tolerance, rules_.simplex.iterations.feasibility};
    if (!choose_scales(copy_, given_, rules, {}, scale_, monitor_)) return false;
    copy_.scale_by(scale_);
    return true;
}

// The crash works on p_.status but the solves on state_, so the states are carried over before it
// and back after it.
void Start::crash_rows(CrashRows rows)
{
    take_states(all_, state_, p_.status);
    crash(rows, p_, copy_.kind, given_.ncnln, rules_.simplex.crash_tolerance, mark_, monitor_);
    return_states(all_, p_.status, state_);
}

void Start::find_basis()
{
    // With 3 the inequalities wait for a crash of their own in satisfy_rows, after the equalities
    // are met; with 2 all linear rows take part now.
    const bool by_stages = rules_.crashes > 2;
    const CrashRows rows = by_stages ? CrashRows::linear_equalities : CrashRows::linear;
    if (by_stages && has(RowKind::equality)) monitor_.phase_begins(StartPhase::equalities, false);
    std::fill_n(copy_.kind, given_.ncnln, RowKind::free);  // as long as nothing is known of them
    crash_rows(rows);
}

// Equal bounds fix the variables at the wanted values; with false they get their own bounds back
// from lower_ and upper_.
void Start::hold_nonlinear_variables(bool holds)
{
    std::copy_n(holds ? wanted_ : lower_, smooth_, p_.lower);
    std::copy_n(holds ? wanted_ : upper_, smooth_, p_.upper);
}

// ---- The linear rows ----

bool Start::has(RowKind kind) const
{
    return std::find(copy_.kind + given_.ncnln, copy_.kind + m_, kind) != copy_.kind + m_;
}

SolverRules Start::rules_of_iterations() const
{
    // The solves go on from state_ and on numbers that are scaled already, hence warm and without
    // scales. They share one limit: of 1000 iterations, 300 spent leave 700, and never less than
    // 0.
    SolverRules rules = rules_.simplex;
    rules.warm = true;
    rules.scales = false;
    rules.most_superbasics = 0;
    rules.iterations.most_iterations = std::max(rules.iterations.most_iterations - result_.iterations, 0);
    return rules;
}

bool Start::meet_bounds()
{
    const SolverResult solution = solve(program(), rules_of_iterations(), p_.x, state_, multipliers_, monitor_);
    result_.iterations += solution.iterations;
    // Counting unbounded as infeasible sends reach_rows on to minimise_violation.
    result_.ending = solution.ending == ProgramEnding::unbounded ? ProgramEnding::infeasible : solution.ending;
    return result_.ending == ProgramEnding::optimal;
}

// The equalities first, since they take up most of the columns.
bool Start::satisfy_rows()
{
    const bool has_equalities = has(RowKind::equality), has_inequalities = has(RowKind::inequality);
    if (has_equalities) {
        // The other linear rows are freed for this solve; the nonlinear ones before them are free
        // already.
        for (Integer i = given_.ncnln; i < m_; ++i) {
            if (copy_.kind[i] == RowKind::equality) continue;
            p_.lower[n_ + i] = -p_.infinity;
            p_.upper[n_ + i] = p_.infinity;
        }
        const bool met = meet_bounds();
        // The bounds must be back even if the equalities weren't met, since minimise_violation
        // measures the rows against them.
        std::copy_n(lower_ + n_, m_, p_.lower + n_);
        std::copy_n(upper_ + n_, m_, p_.upper + n_);
        monitor_.phase_ended(StartPhase::equalities, result_.ending);
        if (!met) return false;
    }
    if (has_inequalities) {
        if (rules_.crashes > 0 && !rules_.warm) {
            monitor_.phase_begins(StartPhase::linear_rows, has_equalities);
            crash_rows(CrashRows::linear_inequalities);
        }
        meet_bounds();
    }
    // Without equalities and inequalities nothing was solved, and the ending is still the optimal
    // one that result_ began with.
    monitor_.phase_ended(StartPhase::linear_rows, result_.ending);
    return result_.ending == ProgramEnding::optimal;
}

void Start::reach_rows()
{
    // After an iteration limit or a lack of memory neither way is taken, and that ending goes out
    // as it is.
    if (satisfy_rows()) return_to_wanted_point();
    else if (result_.ending == ProgramEnding::infeasible) minimise_violation();
}

void Start::minimise_violation()
{
    monitor_.bounds_stretch(StartPhase::linear_rows);
    // The rows may now go beyond their bounds in p_ at a cost, while the variables keep theirs as
    // firm limits. Nothing needs the old row bounds in lower_ and upper_ after this.
    std::fill(lower_ + n_, lower_ + all_, -p_.infinity);
    std::fill(upper_ + n_, upper_ + all_, p_.infinity);
    const SolverResult solution =
        minimise_excess(program(), lower_, upper_, rules_of_iterations(), p_.x, state_, multipliers_, monitor_);
    result_.iterations += solution.iterations;
    // Otherwise the ending stays infeasible until return_point has measured the rows in the
    // caller's units.
    if (solution.ending == ProgramEnding::no_memory || solution.ending == ProgramEnding::iteration_limit)
        result_.ending = solution.ending;
}

// Moves to the point on the rows that is nearest to the wanted one in the sum of the distances, over the nonlinear
// variables. Any point on the rows will do, so that this leaves half of the iterations to what follows.
void Start::return_to_wanted_point()
{
    // Also true where there are no nonlinear variables, as the range is then empty.
    if (std::equal(wanted_, wanted_ + smooth_, p_.x)) return;
    monitor_.bounds_stretch(StartPhase::nearest_point);
    std::copy_n(p_.x, all_, kept_x_);
    std::copy_n(state_, all_, kept_state_);
    // The wanted values become bounds that may be exceeded at a cost, so the sum of the excesses
    // is the distance; lower_ and upper_ still hold the true limits.
    hold_nonlinear_variables(true);
    SolverRules rules = rules_of_iterations();
    rules.iterations.most_iterations /= 2;
    const SolverResult solution =
        minimise_excess(program(), lower_, upper_, rules, p_.x, state_, multipliers_, monitor_);
    // Needed on each way out: return_point clamps to these bounds and would otherwise move the
    // variables to the wanted values, off the rows.
    hold_nonlinear_variables(false);
    result_.iterations += solution.iterations;
    // At the iteration limit a point with nothing infeasible still serves, though a nearer one may
    // exist.
    if (solution.ending == ProgramEnding::optimal ||
        (solution.ending == ProgramEnding::iteration_limit && solution.infeasible == 0))
        return;
    if (solution.ending == ProgramEnding::no_memory) result_.ending = solution.ending;
    // Back to the point and basis that satisfy_rows found. The ending stays optimal unless memory
    // ran out, as the linear rows are met there.
    std::copy_n(kept_x_, all_, p_.x);
    std::copy_n(kept_state_, all_, state_);
}

// ---- The result ----

void Start::return_point(double x[], Integer state[], double multipliers[])
{
    for (Integer j = 0; j < all_; ++j) {
        // Variables and rows on a bound get the caller's bound exactly.
        const bool is_row = j >= n_;
        // Steps that bring variables back to their bounds by less than this leave others next to 0: that is no size.
        if (j < smooth_ && p_.x[j] != wanted_[j] && std::fabs(p_.x[j]) <= eps_067) p_.x[j] = 0.0;
        // Rounding errors may have left a variable beside its bounds, where a function has no value.
        if (!is_row) p_.x[j] = std::min(std::max(p_.x[j], p_.lower[j]), p_.upper[j]);
        // Equality is tested in scaled numbers, since the product with the scale may differ from
        // the caller's bound in the last digit.
        const double value = p_.x[j] == p_.lower[j] ? given_.bl[j]
                           : p_.x[j] == p_.upper[j] ? given_.bu[j]
                                                    : p_.x[j] * scale_[j];
        // Both are in the caller's units: a value of 6 against a wanted 2.5 with scale 2 adds 1.
        if (j < smooth_) result_.moved += std::fabs(value - wanted_[j] * scale_[j]);
        x[j] = value;
        state[j] = state_[j];
        // Violations are counted for the linear rows alone, as the nonlinear ones have no true
        // values yet.
        if (!is_row || j < n_ + given_.ncnln) continue;
        const double beyond = given_.beyond(j, value);
        if (beyond <= rules_.simplex.iterations.feasibility) continue;
        ++result_.infeasible;
        result_.infeasibility += beyond;
    }
    if (result_.ending != ProgramEnding::infeasible) return;
    // The scaled solve may have given up on rows that pass in the caller's units. If not, the
    // multipliers go out, divided by the scales because the values were multiplied by them; for
    // other endings the caller's array isn't written.
    if (result_.infeasible == 0) result_.ending = ProgramEnding::optimal;
    else
        for (Integer j = 0; j < all_; ++j) multipliers[j] = multipliers_[j] / scale_[j];
}

LinearStart Start::run(double x[], Integer state[], double multipliers[])
{
    // This and the return below leave x and state as the caller gave them, since return_point
    // alone writes to them.
    if (!copy_ || !memory_) return {{ProgramEnding::no_memory}};
    const bool has_rows = m_ > given_.ncnln;
    take_point(x, state);
    if (rules_.crashes == 0 && !rules_.warm) crash_rows(CrashRows::slacks_only);
    if (has_rows && rules_.simplex.scales && !scale()) return {{ProgramEnding::no_memory}};
    // Copied after scaling, so that the wanted point and the bounds are in the units of p_, and
    // before any solve changes them.
    std::copy_n(p_.x, smooth_, wanted_);
    std::copy_n(p_.lower, all_, lower_);
    std::copy_n(p_.upper, all_, upper_);
    if (rules_.crashes > 0 && !rules_.warm) find_basis();
    if (has_rows) reach_rows();
    return_point(x, state, multipliers);
    if (has_rows && smooth_ > 0 && result_.ending == ProgramEnding::optimal)
        monitor_.nearest_point_found(result_.moved);
    return result_;
}

}  // namespace

LinearStart approach_linear_rows(const GivenNonlinearProgram& program, const StartRules& rules, double x[],
                                 Integer state[], double multipliers[], NonlinearMonitor& monitor)
{
    return Start(program, rules, monitor).run(x, state, multipliers);
}

// ---- The nonlinear rows ----

namespace {

void place_nonlinear_rows(const GivenNonlinearProgram& p, const double c[], double tolerance, double x[],
                          const Integer state[])
{
    // The rows' values stand behind the n variables in x. Each is its nonlinear part from c plus
    // its linear terms.
    double* const row = x + p.n;
    std::copy_n(c, p.ncnln, row);
    p.add_linear_terms(x, row);
    for (Integer i = 0; i < p.ncnln; ++i) {
        const double lower = p.bl[p.n + i], upper = p.bu[p.n + i];
        row[i] = std::min(std::max(row[i], lower), upper);
        // States below 2 are nonbasic, so a value next to a bound is put onto it: with an upper
        // bound of 10 and a tolerance of 1e-6, 9.9999995 becomes 10. Other rows keep their values.
        if (state[p.n + i] >= 2) continue;
        if (row[i] - lower <= tolerance) row[i] = lower;
        else if (upper - row[i] <= tolerance) row[i] = upper;
    }
}

}  // namespace

ProgramEnding include_nonlinear_rows(const GivenNonlinearProgram& p, const FunctionValues& at, const StartRules& rules,
                                     double x[], Integer state[], SimplexMonitor& monitor)
{
    if (p.ncnln == 0) return ProgramEnding::optimal;
    place_nonlinear_rows(p, at.c, rules.simplex.iterations.feasibility, x, state);
    if (rules.warm || rules.crashes == 0) return ProgramEnding::optimal;

    const Integer all = p.n + p.m;
    // A new copy, unscaled and with the true Jacobian. If memory runs out here, x has its row
    // values already but state is unchanged.
    ProgramCopy copy(p, rules.simplex.infinity);
    const Workspace<Integer> mark(p.m);
    if (!copy || !mark) return ProgramEnding::no_memory;
    Program& program = copy.program;
    // The elements are handed over in their stored order; the lambda moves a pointer of its own.
    copy.set_jacobian([element = at.jacobian]() mutable { return *element++; });
    std::copy_n(x, all, program.x);
    take_states(all, state, program.status);
    crash(CrashRows::nonlinear, program, copy.kind, p.ncnln, rules.simplex.crash_tolerance, mark, monitor);
    std::copy_n(program.x, all, x);
    return_states(all, program.status, state);
    return ProgramEnding::optimal;
}

}  // namespace xel::optim::sparse
