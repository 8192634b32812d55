/*
 * Solves the quadratic program that stands for the nonlinear one near a point. linearise puts
 * function values, gradients and Jacobian into a copy of the program, factorise renews the basis
 * for these elements, and solve looks for a feasible point and minimises from there. The
 * iterations are given this object for the quadratic part, which evaluate and multiply supply from
 * the Hessian model. Basis, multipliers and elastic mode last from one solve to the next, so begin
 * comes first, and follow_update must hear of changes to the model, as the iterations keep a
 * factor that depends on it.
 */
#include "optim/sparse_nlp/linearised_program.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "optim/options/precision_powers.hpp"
#include "optim/sparse_qp/first_basis.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer most_equations_open = 100;
// A basis is chosen anew when its smallest pivot has fallen to this part of that of the last choice, and the sooner the
// longer ago that was; or to half of the digits.
constexpr double worse = 0.1, least_pivot = 1e-8;

SolverRules adapted(const SolverRules& given, const GivenNonlinearProgram& program, const HessianModel& hessian)
{
    // The objective row alone doesn't count as a row: with m = 1 and iobj = 1 nothing is factored
    // for a limited model, with one more row up to 100.
    SolverRules rules = given;
    rules.most_superbasics = std::min(rules.most_superbasics, program.n);
    // Where rows hardly couple the variables, a factor pays for few only; without any rows, for none.
    const bool has_rows = program.m > (program.iobj > 0 ? 1 : 0);
    if (program.ncnln == 0 && hessian.is_limited())
        rules.iterations.most_factored = std::min(rules.iterations.most_factored, has_rows ? 100 : 0);
    return rules;
}

}  // namespace

// The copy's infinity is ten times the caller's, and at least 1e21: 1e15 gives 10 times 1e20.
LinearisedProgram::LinearisedProgram(const WorkingProblem& problem, double sign, HessianModel& hessian,
                                     const SolverRules& rules, NonlinearMonitor& monitor)
    : p_(problem.p),
      sign_(sign),
      hessian_(hessian),
      rules_(adapted(rules, problem.p, hessian)),
      monitor_(monitor),
      copy_(p_, 10.0 * std::max(p_.infinity, 1e20)),
      program_(copy_.program),
      memory_(array(program_.listed, std::ptrdiff_t{p_.n} + p_.m + 1), array(right_side_, p_.m),
              array(multipliers_, p_.m), array(row_work_, p_.m), array(start_, std::ptrdiff_t{p_.n} + p_.m),
              array(gradient, p_.n), array(origin_, hessian.columns()), array(slope_, hessian.columns()),
              array(work_, hessian.columns())),
      basis_(program_, rules_.most_superbasics, monitor),
      iterations_(program_, basis_, rules_.iterations, rules_.most_superbasics, *this, p_.ncnln, monitor)
{
    // A constructor has no ending to return, so has_memory tells of the failure and nothing is
    // written to the arrays.
    if (!memory_ || !copy_) return;
    basis_.factors.settings = rules.factors;
    basis_.most_tries = rules.most_tries;
    basis_.right_side = right_side_;
    iterations_.keeps_factors = true;
    program_.sign = sign;
    program_.scale = problem.of_objective_row();
    // linearise writes the entries of the nonlinear rows only, so the linear rows rely on these
    // zeros.
    std::fill_n(right_side_, p_.m, 0.0);
    std::fill_n(multipliers_, p_.m, 0.0);
}

bool LinearisedProgram::has_memory() const { return copy_ && memory_ && iterations_.has_memory(); }

// ---- The program at a point ----

void LinearisedProgram::linearise(const FunctionValues& at, const double x[])
{
    std::copy_n(x, hessian_.columns(), origin_);
    // slope_ is in the function's own sense, like the value that evaluate returns, while gradient
    // below has the sign for minimising.
    std::copy_n(at.g, p_.nonln, slope_);
    std::fill(slope_ + p_.nonln, slope_ + hessian_.columns(), 0.0);
    // A linearised row is its elements times x, less the right side. For x squared at 3 the value
    // is 9 and the element 6, so the right side is -9 + 18 = 9; at 4 the row gives 24 - 9 = 15,
    // which is 9 + 6.
    for (Integer i = 0; i < p_.ncnln; ++i) right_side_[i] = -at.c[i];
    // Runs through at.jacobian, which has its elements column by column, without the linear ones
    // between them.
    Integer element = 0;
    for (Integer j = 0; j < p_.n; ++j) {
        gradient[j] = j < p_.nonln ? sign_ * at.g[j] : 0.0;
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k) {
            if (p_.is_jacobian(j, k)) {
                program_.a.value[k] = at.jacobian[element++];
                right_side_[program_.a.row[k]] += program_.a.value[k] * x[j];
            } else if (p_.ha[k] == p_.iobj) {
                // The linear part of the objective joins the gradient here, which is why run sets
                // the multiplier of that row to 0.
                gradient[j] += sign_ * program_.scale * program_.a.value[k];
            }
        }
    }
    value_at_origin_ = p_.nonln > 0 ? at.f : 0.0;
}

// The value is taken while slope still holds the Hessian times the step, and only then is the
// gradient added. With gradient 2, Hessian 4 and a step of 3 the product is 12, the value grows by
// 3 * (2 + 6) = 24 and the slope is 14.
double LinearisedProgram::evaluate(const double x[], double slope[])
{
    double value = value_at_origin_;
    for (Integer j = 0; j < columns(); ++j) work_[j] = x[j] - origin_[j];
    multiply(work_, slope);
    for (Integer j = 0; j < columns(); ++j) {
        value += work_[j] * (slope_[j] + 0.5 * slope[j]);
        slope[j] += slope_[j];
    }
    return value;
}

// The model is of the function to be minimised, so where the objective is maximised the product is
// turned back to the function's own sense.
void LinearisedProgram::multiply(const double v[], double hv[])
{
    hessian_.multiply(v, hv);
    if (sign_ < 0.0)
        for (Integer j = 0; j < columns(); ++j) hv[j] = -hv[j];
}

double LinearisedProgram::reduced_cost(Integer j) const { return gradient[j] - program_.a.times(j, multipliers_); }

double LinearisedProgram::largest_violation(const double row[]) const
{
    double largest = 0.0;
    for (Integer i = 0; i < p_.ncnln; ++i) largest = larger(largest, p_.beyond(p_.n + i, row[i]));
    return largest;
}

// Sums the terms without their signs, which shows how much may have cancelled: 1e8 and -1e8 give a
// row of 0 but a size of 2e8.
void LinearisedProgram::measure_rows(const double x[], double size[]) const
{
    std::fill_n(size, p_.m, 0.0);
    for (Integer j = 0; j < p_.n; ++j)
        program_.a.each(j, [&](Integer i, double element) { size[i] += std::fabs(element * x[j]); });
}

// The terms of reduced_cost without their signs; the 1 keeps the size from being 0.
double LinearisedProgram::size_of_costs(Integer j) const
{
    double sum = 1.0 + std::fabs(gradient[j]);
    for (Integer k = program_.a.start[j]; k < program_.a.start[j + 1]; ++k)
        sum += std::fabs(program_.a.value[k] * multipliers_[program_.a.row[k]]);
    return sum;
}

void LinearisedProgram::bring_onto_rows(double change[])
{
    // What is left of the rows is the change of each row less that of its terms. Solving with the
    // basis for this and adding the result to the basic variables closes the gap, and the nonbasic
    // ones stay as they are.
    std::copy_n(change + p_.n, p_.m, row_work_);
    for (Integer j = 0; j < p_.n; ++j)
        if (change[j] != 0.0)
            program_.a.each(j, [&](Integer i, double element) { row_work_[i] -= element * change[j]; });
    const double unit = absolute_sum(p_.m, row_work_);  // the factors take what is tiny for nothing
    for (Integer i = 0; i < p_.m; ++i)
        if (row_work_[i] != 0.0) basis_.by_row.add(i, row_work_[i] / unit);
    // Where nothing is left, unit is 0 and hasn't been divided by, as the loop skips zeros.
    if (basis_.by_row.count == 0) return;
    basis_.factors.solve(basis_.by_row, basis_.by_column);
    basis_.by_column.each([&](Integer position, double left) { change[program_.listed[position]] += left * unit; });
    basis_.by_column.clear();
}

void LinearisedProgram::copy_states(Integer state[]) const
{
    for (Integer j = 0; j < p_.n + p_.m; ++j) state[j] = static_cast<Integer>(as_callers_see(program_.status[j]));
}

// ---- The first basis ----

ProgramEnding LinearisedProgram::begin(const double x[], const Integer state[])
{
    // Room for the basis comes first; after that the states decide which variables are listed in
    // it.
    if (!basis_.begin(rules_.memory)) return ProgramEnding::no_memory;
    std::copy_n(x, p_.n + p_.m, program_.x);
    place_variables(state);
    if (!rules_.crashes && !rules_.warm) {
        // From a basis of slacks many iterations go into exchanging them, so the first minimise
        // may take m more.
        extra_minors_ = p_.m;
        monitor_.slacks_chosen();
    } else if (has_many_equations_open()) {
        if (const Halt halt = choose_first_basis(program_, rules_.factors, monitor_)) return *halt;
    }
    collect_superbasics();

    // Columns that are nearly dependent do no good in the first basis.
    LuSettings& settings = basis_.factors.settings;
    // Kept to be put back after the first factorisation, whatever its ending, since the stricter
    // limits are for that one only.
    const double pivot = settings.smallest_pivot, share = settings.smallest_share;
    constexpr double clear = eps_02;
    settings.smallest_pivot = std::max(pivot, clear);
    settings.smallest_share = std::max(share, clear);
    const ProgramEnding ending = factorise(true);
    settings.smallest_pivot = pivot;
    settings.smallest_share = share;
    return ending;
}

// Whether many equations are open: each takes an iteration when its slack leaves the basis.
bool LinearisedProgram::has_many_equations_open() const
{
    // Counts basic slacks whose bounds are equal; 101 of them lead to a crash, 100 don't.
    Integer open = 0;
    for (Integer j = p_.n; j < p_.n + p_.m; ++j)
        open += program_.status[j] == Status::basic && program_.lower[j] == program_.upper[j];
    return open > most_equations_open;
}

// Slacks come first where more variables are basic than there is room for.
void LinearisedProgram::place_variables(const Integer state[])
{
    Integer basics = 0;
    for (Integer k = 0; k < p_.n + p_.m; ++k) {
        // Rows first, then variables: with n = 5 and m = 2, j runs through 5, 6, 0, 1 and so on.
        // Once m are basic, the others are clamped to their bounds and get the state that fits
        // their value.
        const Integer j = k < p_.m ? p_.n + k : k - p_.m;
        if ((state[j] == 3 || j == program_.objective) && basics < p_.m) {
            program_.status[j] = Status::basic;
            ++basics;
            continue;
        }
        program_.x[j] = std::min(std::max(program_.x[j], program_.lower[j]), program_.upper[j]);
        program_.status[j] = program_.place(j);
    }
}

// Nonlinear variables between their bounds are free to move, as far as there is room; pricing frees the others.
void LinearisedProgram::collect_superbasics()
{
    program_.superbasics = 0;
    for (Integer j = 0; j < columns() && program_.superbasics < rules_.most_superbasics; ++j) {
        if (program_.status[j] != Status::between) continue;
        program_.status[j] = Status::superbasic;
        // The first m places of listed are the basis; superbasics follow directly behind.
        program_.listed[p_.m + program_.superbasics++] = j;
    }
}

ProgramEnding LinearisedProgram::factorise(bool choose)
{
    // The factor belongs to the old basis and elements.
    iterations_.forget_factor();
    for (;;) {
        if (const Halt halt = basis_.factorise(choose ? Demand::better_basis : Demand::start, choose)) return *halt;
        iterations_.factors_are_fresh();
        const double pivot = basis_.factors.statistics().smallest_pivot;
        if (choose || program_.superbasics == 0) {
            chosen_pivot_ = pivot;
            bases_since_ = 0;
            return ProgramEnding::optimal;
        }
        ++bases_since_;
        // Asks for more the longer ago the last choice was: with a chosen pivot of 0.01, the third
        // basis since needs more than 0.1 * 0.01 * 3 = 0.003. If it has less, or NaN, the loop
        // runs once more and chooses, which ends it.
        choose = !(pivot > std::max(worse * chosen_pivot_ * bases_since_, least_pivot));
        if (!choose) return ProgramEnding::optimal;
    }
}

// ---- The solution ----

ProgramEnding LinearisedProgram::run(Aim aim, Integer most)
{
    const Integer before = iterations_.iterations;
    // The iterations count on through all runs, so the limit is set from the present count; a
    // negative rest allows none.
    rules_.iterations.most_iterations = before + std::max(most, 0);
    iterations_.stretch(price());
    const ProgramEnding ending =
        columns() > 0 ? iterations_.run_quadratic(aim) : iterations_.run(aim == Aim::quadratic ? Aim::linear : aim);
    minors += iterations_.iterations - before;
    std::copy_n(iterations_.duals, p_.m, multipliers_);
    if (p_.iobj > 0) multipliers_[p_.iobj - 1] = 0.0;  // the objective counts as a gradient
    return ending;
}

void LinearisedProgram::reset_hessian()
{
    hessian_.reset();
    // The factor was made with the old model.
    iterations_.forget_factor();
}

void LinearisedProgram::begin_elastic(bool infeasible)
{
    is_elastic = true;
    monitor_.elastic_begins(infeasible, weight);
}

ProgramEnding LinearisedProgram::find_feasible_point(Integer most)
{
    ProgramEnding ending = run(Aim::feasible_point, most);
    // Stretching the rows is tried once, with the iterations that the first run left: of 500,
    // after 120, that is 380. In elastic mode already, there is nothing more to stretch.
    if ((ending == ProgramEnding::infeasible || ending == ProgramEnding::unbounded) && !is_elastic) {
        is_elastic = true;
        monitor_.rows_conflict();
        ending = run(Aim::feasible_point, most - minors);
        monitor_.elastic_begins(true, weight);
        reset_hessian();
    } else if (ending == ProgramEnding::optimal) {
        monitor_.subproblem_feasible(is_elastic);
    }
    return ending == ProgramEnding::infeasible || ending == ProgramEnding::unbounded ? ProgramEnding::inaccurate
                                                                                     : ending;
}

bool LinearisedProgram::has_large_multiplier() const
{
    // Written so that NaN counts as large.
    return std::any_of(multipliers_, multipliers_ + p_.ncnln, [&](double pi) { return !(std::fabs(pi) <= weight); });
}

// A second attempt makes up for a model that has gone wrong, or a basis.
ProgramEnding LinearisedProgram::minimise(Integer most_minors, Integer most)
{
    // Adds the extra iterations without overflow: at INT32_MAX the limit stays there. They are
    // granted once.
    most_minors = std::min(most_minors, INT32_MAX - extra_minors_) + extra_minors_;
    extra_minors_ = 0;
    const auto attempt = [&] { return run(Aim::quadratic, std::min(most_minors, most - minors)); };
    ProgramEnding ending = attempt();
    switch (ending) {
        case ProgramEnding::optimal:
            // A multiplier above the weight means that breaking the row would cost less than
            // meeting it, so the second attempt is elastic.
            if (p_.ncnln == 0 || is_elastic || !has_large_multiplier()) return ending;
            begin_elastic(false);
            break;
        case ProgramEnding::indefinite:
        case ProgramEnding::inaccurate:
            reset_hessian();
            monitor_.hessian_reset();
            [[fallthrough]];
        case ProgramEnding::infeasible:
        case ProgramEnding::unbounded:
        case ProgramEnding::weak:
            // These endings all get a newly chosen basis; after an indefinite or inaccurate one
            // the model has been reset as well.
            if (const ProgramEnding factorised = factorise(true); factorised != ProgramEnding::optimal)
                return factorised;
            if (ending == ProgramEnding::infeasible && p_.ncnln > 0 && !is_elastic) begin_elastic(true);
            break;
        default:
            return ending;
    }
    return attempt();
}

// The multipliers of a program that wasn't solved may have signs that their bounds don't allow.
void LinearisedProgram::clamp_multipliers()
{
    constexpr double most = 1e12;  // beside more, rounding would leave less than four digits of a slope of 1
    for (Integer i = 0; i < p_.ncnln; ++i) {
        const Integer j = p_.n + i;
        double& pi = multipliers_[i];
        // The multiplier of an equation may have either sign and is left as it is.
        if (program_.lower[j] == program_.upper[j]) continue;
        if (program_.status[j] == Status::at_lower) pi = std::max(pi, 0.0);
        if (program_.status[j] == Status::at_upper) pi = std::min(pi, 0.0);
        pi = std::min(std::max(pi, -most), most);
    }
}

ProgramEnding LinearisedProgram::solve(Integer most_minors, Integer most, bool hurries)
{
    rules_.iterations.hurries = hurries;
    minors = 0;
    mark = Mark::solved;
    ProgramEnding ending = ProgramEnding::optimal;
    if (p_.ncnln > 0) ending = find_feasible_point(most);
    // The point from which the minimising begins, kept before the iterations move program_.x.
    std::copy_n(program_.x, p_.n + p_.m, start_);
    if (ending == ProgramEnding::optimal) ending = minimise(most_minors, most);
    // The violations below are measured with the bounds restored, also when the solve failed.
    iterations_.restore_bounds();

    violations = p_.violations(program_.x, rules_.iterations.feasibility);
    if (ending == ProgramEnding::optimal) return ending;
    clamp_multipliers();
    // Unbounded, weak and indefinite endings still leave a point that can be used, so they go out
    // as optimal. The mark tells the first two apart, while an indefinite one keeps Mark::solved.
    switch (ending) {
        case ProgramEnding::iteration_limit:
        case ProgramEnding::superbasic_limit:
            mark = Mark::too_long;
            return ending;
        case ProgramEnding::unbounded:
            mark = Mark::unbounded;
            return ProgramEnding::optimal;
        case ProgramEnding::weak:
            mark = Mark::weak;
            return ProgramEnding::optimal;
        case ProgramEnding::indefinite:
            return ProgramEnding::optimal;
        default:
            return ending;
    }
}

void LinearisedProgram::follow_update(const HessianModel::Update& update, const double y[], const double product[])
{
    // The factor stays if the model didn't change. After a plain update it is brought up to date
    // if that succeeds, but only without nonlinear rows, whose new elements would change what it
    // was made from. Otherwise it is made anew.
    const bool is_same = !update.is_plain && !update.is_another && update.simplified == ' ';
    if (is_same || (update.is_plain && p_.ncnln == 0 &&
                    iterations_.update_factor(y, update.of_change, product, update.of_model, update.scale)))
        return;
    iterations_.forget_factor();
}

}  // namespace xel::optim::sparse
