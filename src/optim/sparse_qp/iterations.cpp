#include "optim/sparse_qp/iterations.hpp"

#include <algorithm>

namespace xel::optim::sparse {
namespace {

// Solves take longer with each replacement. From this growth on, a factorisation pays; but the first few tell nothing.
constexpr double largest_growth = 2.0;
constexpr Integer first_updates = 20;

bool is_due(Integer count, Integer every) { return every > 0 && count % every == 0; }

// Whether an objective, or a sum of infeasibilities, has fallen by more than its rounding errors.
bool has_fallen(double now, double before)
{
    constexpr double value_rounding = 1e-13;  // relative to the value
    return now < before - value_rounding * std::fabs(before);
}

}  // namespace

Iterations::Iterations(Program& program, Basis& basis, const SimplexRules& rules, SimplexMonitor& monitor)
    : p_(program),
      basis_(basis),
      rules_(rules),
      monitor_(monitor),
      arrays_(array(duals, program.a.m), array(reduced_costs, program.a.variables()), array(column_.value, program.a.m),
              array(column_.index, program.a.m), array(gradient_, program.a.variables()),
              array(moves_, program.a.variables() + std::ptrdiff_t{1}), array(aside_, program.a.variables()))
{
    if (!arrays_) return;
    column_.begin(program.a.m);
    std::fill_n(duals, program.a.m, 0.0);
    std::fill_n(reduced_costs, program.a.variables(), 0.0);
}

ProgramEnding Iterations::run(Aim aim)
{
    begin(aim);
    steepest_ = largest_cost();
    bool new_duals = true;
    for (;;) {
        if (needs_factors_ || needs_basics_) {
            if (const Halt halt = refresh(false)) return *halt;
            new_duals = true;
        }
        const bool just_feasible = infeasible > 0 && count_infeasibilities();
        if (just_feasible && is_feasibility(aim)) {
            if (corrects_rows()) continue;
            std::fill_n(duals, p_.a.m, 0.0);
            tell(true, 0.0);
            return ProgramEnding::optimal;
        }
        if (new_duals) compute_duals();
        tell(just_feasible, p_.linear_value());

        const double falling = is_feasible() ? p_.sign * p_.linear_value() : infeasibility;
        const Price price = find_candidate(0.0);
        if (!price.pays) {
            if (take_back(falling) || goes_on_at_optimum(price, 0.0)) continue;
            if (is_feasible()) return ProgramEnding::optimal;
            if (const Halt halt = end_infeasible()) return *halt;
            continue;
        }
        if (iterations >= rules_.most_iterations) return ProgramEnding::iteration_limit;
        ++iterations;
        ++basis_.since;
        if (const Halt halt = simplex_step(price, new_duals)) return *halt;
        after_step();
    }
}

void Iterations::begin(Aim aim)
{
    aim_ = aim;
    pricing_.begin(rules_.sections);
    tolerance_.begin(rules_.feasibility, rules_.reset_every);
    is_fine_[0] = is_fine_[1] = false;
    value_aside_ = HUGE_VAL;
    corrected_at_ = none;
    infeasible = 1;
    needs_factors_ = needs_factors_ || !keeps_factors;
    needs_basics_ = needs_basics_ && keeps_factors;
    was_feasible_ = false;
    demand_ = Demand::start;
    note_ = {};
    note_.aim = aim;
}

Halt Iterations::refresh(bool choose)
{
    if (!needs_factors_ && !basis_.correct()) demand(Demand::residual);
    if (needs_factors_)
        if (const Halt halt = basis_.factorise(demand_, choose)) return halt;
    needs_factors_ = needs_basics_ = false;
    demand_ = Demand::start;
    infeasible = 1;  // until they are counted
    return {};
}

void Iterations::demand(Demand reason)
{
    demand_ = reason;
    needs_factors_ = true;
}

bool Iterations::count_infeasibilities()
{
    relax_bounds();
    infeasible = 0;
    infeasibility = 0.0;
    for (Integer k = 0; k < p_.free_variables(); ++k) {
        const Integer j = p_.listed[k];
        const double below = p_.lower[j] - p_.x[j], above = p_.x[j] - p_.upper[j];
        gradient_[k] = 0.0;
        if (below <= tolerance_.now && above <= tolerance_.now) continue;  // never for a NaN
        gradient_[k] = below > tolerance_.now ? -1.0 : 1.0;
        infeasibility += std::max(below, above);
        ++infeasible;
    }
    return infeasible == 0;
}

// ---- Pricing ----

// Looks for a variable to move by the usual tolerance and, once that finds none, by a finer one: in the norm of the
// multipliers a large one hides others that matter. Then for one between its bounds, if no quadratic part keeps it
// there. residual: what is left of reduced costs that should be zero.
Price Iterations::find_candidate(double residual)
{
    constexpr double finest = 1e-13;  // relative to the multipliers, whose rounding errors are hardly smaller
    bool& is_fine = is_fine_[is_feasible()];
    pricing_.doubts = is_fine;
    if (!is_fine)
        if (const Price found = price(rules_.optimality * slope_size_); found.pays) return found;
    pricing_.doubts = is_fine = true;
    const Price found = price(std::max(std::min(finest, rules_.optimality) * slope_size_, residual));
    if (found.pays) return found;
    const bool may_move = p_.superbasics == 0 && (!is_feasible() || p_.nonlinear == 0);
    const Price between = may_move ? pricing_.choose_between(p_, reduced_costs) : Price{};
    return between.pays ? between : found;
}

Price Iterations::price(double least)
{
    return pricing_.choose(p_, is_feasible(), duals, slope, is_feasible() ? p_.nonlinear : 0, least, reduced_costs);
}

// Nothing comes of moving this variable: the others go on without it.
void Iterations::set_aside(Integer variable, Aside reason)
{
    if (pricing_.aside == nullptr) std::fill_n(aside_, p_.a.variables(), not_aside);
    aside_[variable] = reason;
    pricing_.aside = aside_;
}
bool Iterations::gave_up_some() const
{
    return pricing_.aside != nullptr && std::count(aside_, aside_ + p_.a.variables(), seems_to_gain) > 0;
}

// At the end the variables set aside get another chance, if there was a gain since the last one.
bool Iterations::take_back(double value)
{
    if (pricing_.aside == nullptr || !(value_aside_ == HUGE_VAL || has_fallen(value, value_aside_))) return false;
    value_aside_ = value;
    pricing_.aside = nullptr;
    return true;
}

// Whether a variable that nothing stops proves the program unbounded. A reduced cost that is tiny beside its terms may
// be made of rounding errors, and so may duals that are tiny beside the others.
bool Iterations::is_credible_ray(Integer variable, double reduced_cost) const
{
    constexpr double dual_rounding = 1e-10;  // of a dual, relative to their norm, after long solves
    double error = 0.0;
    p_.a.each(variable, [&](Integer, double element) { error += dual_rounding * slope_size_ * std::fabs(element); });
    const double least = std::max(rules_.optimality * p_.a.size_of_terms(variable, duals), error);
    return is_feasible() && std::fabs(reduced_cost) > least;
}

void Iterations::compute_duals()
{
    if (is_feasible()) {
        std::fill_n(gradient_, p_.a.m, 0.0);
        if (p_.objective != none && !is_feasibility(aim_)) gradient_[basis_.objective_position] = p_.sign * p_.scale;
    }
    solve_duals();
    if (is_feasible() && !is_feasibility(aim_)) compare_slopes_in_their_units();
}

double Iterations::largest_cost() const
{
    double largest = 0.0;
    for (Integer j = 0; j < p_.a.n; ++j) largest = std::max(largest, std::fabs(p_.scale * p_.cost(j)));
    return largest;
}

// Where all amounts are large, or money comes in millions, all slopes are small.
void Iterations::compare_slopes_in_their_units()
{
    if (steepest_ < 1.0) slope_size_ = steepest_;
}

void Iterations::solve_duals()
{
    SparseVector &costs = basis_.by_column, &y = basis_.by_row;
    for (Integer k = 0; k < p_.a.m; ++k)
        if (gradient_[k] != 0.0) costs.add(k, gradient_[k]);
    basis_.solve_transposed(costs, y);
    std::fill_n(duals, p_.a.m, 0.0);
    double sum = 0.0;
    y.each([&](Integer i, double value) {
        duals[i] = value;
        sum += std::fabs(value);
    });
    y.clear();
    dual_norm = slope_size_ = std::max(1.0, sum / std::sqrt(1.0 * p_.a.m));
}

void Iterations::tell(bool just_feasible, double value)
{
    if (monitor_.wants_iterations()) {
        const LuFactors& f = basis_.factors.factors();
        note_.iteration = iterations;
        note_.just_feasible = just_feasible;
        note_.first_time = !was_feasible_;
        note_.section = pricing_.section();
        note_.infeasible = infeasible;
        note_.value = is_feasible() ? value : infeasibility;
        note_.l = f.l;
        note_.u = f.u;
        note_.compressions = f.compressions;
        note_.since = basis_.since;
        note_.superbasics = p_.superbasics;
        note_.degenerate = degenerate;
        add_excess(note_);
        monitor_.iteration(note_);
    }
    was_feasible_ = was_feasible_ || just_feasible;
    note_.entered = note_.left_superbasics = note_.left_basis = note_.exchanged = 0;
    note_.reduced_cost = 0.0;
}

// Before an optimum is believed, the nonbasic variables return to their bounds and the rows are checked.
bool Iterations::goes_on_at_optimum(const Price& price, double gradient_norm)
{
    if (const Integer moved = tolerance_.reset_at_optimum(p_, iterations, is_feasible()); moved > 0) {
        monitor_.nonbasics_reset(moved);
        needs_basics_ = true;
        return true;
    }
    monitor_.apparent_optimum(price.variable + 1, price.reduced_cost * p_.sign, gradient_norm, dual_norm);
    if (basis_.since > 0 && !basis_.is_accurate()) demand(Demand::residual);
    return needs_factors_ || corrects_rows() || (!is_feasible() && tolerates_the_rest());
}

// Bounds hold within the whole tolerance, of which the steps begin with a half.
bool Iterations::tolerates_the_rest()
{
    for (Integer k = 0; k < p_.free_variables(); ++k) {
        const Integer j = p_.listed[k];
        if (!(std::max(p_.lower[j] - p_.x[j], p_.x[j] - p_.upper[j]) <= tolerance_.whole)) return false;
    }
    tolerance_.now = tolerance_.whole;
    needs_basics_ = true;
    return true;
}

// Nothing reduces the infeasibilities any more. Where they give way as rounding errors, others may come, without end:
// so each time counts as an iteration.
Halt Iterations::end_infeasible()
{
    if (!gives_way_to_rounding()) return ProgramEnding::infeasible;
    if (iterations >= rules_.most_iterations) return ProgramEnding::iteration_limit;
    ++iterations;
    return {};
}

// Where nothing but rounding errors makes the basic variables miss their bounds, these give way.
bool Iterations::gives_way_to_rounding()
{
    constexpr double basic_rounding = 1e-12;  // of basic variables, by the rows' terms
    basis_.spread_errors(column_);
    double worst = 0.0;
    for (Integer k = 0; k < p_.a.m; ++k) {
        const Integer j = p_.listed[k];
        const double missing = std::max(p_.lower[j] - p_.x[j], p_.x[j] - p_.upper[j]);
        if (missing > tolerance_.now) worst = std::max(worst, missing / std::fabs(column_.value[k]));
    }
    const bool gives_way = worst > 0.0 && worst <= basic_rounding;
    for (Integer k = 0; gives_way && k < p_.a.m; ++k) {
        const double way = 2.0 * worst * std::fabs(column_.value[k]);  // the next basis will bring other errors
        p_.lower[p_.listed[k]] -= way;
        p_.upper[p_.listed[k]] += way;
    }
    column_.clear();
    needs_basics_ = needs_basics_ || gives_way;
    return gives_way;
}

// Success isn't told of a point beside the rows, unless it can't be better.
bool Iterations::corrects_rows()
{
    constexpr double share = 0.1;  // of what bounds may be missed by
    if (corrected_at_ == iterations || !(basis_.residual() > share * rules_.feasibility)) return false;
    corrected_at_ = iterations;
    demand(Demand::residual);
    return true;
}

void Iterations::after_step()
{
    tolerance_.now += tolerance_.growth;
    if (is_due(iterations, rules_.reset_every))
        if (const Integer moved = tolerance_.reset(p_, iterations); moved > 0) {
            monitor_.nonbasics_reset(moved);
            needs_basics_ = true;
        }
    if (needs_factors_) return;
    const double elements = 1.0 * basis_.factors.factors().l + basis_.factors.factors().u;
    if (rules_.factorise_every > 0 && basis_.updates >= rules_.factorise_every - 1) {
        demand(Demand::frequency);
    } else if (basis_.updates >= first_updates && elements > largest_growth * basis_.fresh_elements) {
        monitor_.factors_have_grown(elements / basis_.fresh_elements);
        demand(Demand::growth);
    } else if (is_due(basis_.since, rules_.check_every) && !needs_basics_ && !basis_.is_accurate()) {
        demand(Demand::residual);
    }
}

// In the order of the basis, which decides between equals.
Integer Iterations::list_moves(const SparseVector& change, double factor)
{
    Integer count = 0;
    const auto add = [&](Integer position) {
        if (change.value[position] != 0.0)
            moves_[count++] = {p_.listed[position], factor * change.value[position], position};
    };
    constexpr Integer few = 16;  // fewer than one in so many are visited in the order of the list, which costs less
    if (change.has_many() || change.count > p_.a.m / few) {
        for (Integer position = 0; position < p_.a.m; ++position) add(position);
    } else {
        for (Integer k = 0; k < change.count; ++k) add(change.index[k]);
    }
    return count;
}

void Iterations::take_step(Integer count, const StepLimit& limit)
{
    for (Integer k = 0; k < count; ++k) p_.x[moves_[k].variable] += limit.step * moves_[k].rate;
    if (limit.blocking == nullptr) return;
    // The blocking variable will stay where it is now. Away from its bound nobody would notice.
    double& x = p_.x[limit.blocking->variable];
    const bool is_off = !(std::fabs(x - limit.bound) <= tolerance_.now);
    if (limit.exact || is_off) x = limit.bound;
    needs_basics_ = needs_basics_ || is_off;
}

Halt Iterations::simplex_step(const Price& price, bool& new_duals)
{
    const Integer entering = price.variable;
    note_.entered = note_.left_superbasics = entering + 1;
    note_.reduced_cost = price.reduced_cost;
    basis_.solve_column(entering, column_);
    Integer count = list_moves(column_, price.increases ? -1.0 : 1.0);
    column_.clear();
    moves_[count++] = {entering, price.increases ? 1.0 : -1.0, p_.a.m};

    const StepLimit limit =
        find_limit(p_, moves_, count, !is_feasible(), {tolerance_, rules_.smallest_pivot, rules_.longest_step});
    if (limit.blocking == nullptr) {
        if (is_credible_ray(entering, price.reduced_cost)) {
            monitor_.unbounded(entering + 1, price.increases);
            return ProgramEnding::unbounded;
        }
        set_aside(entering, gains_little);
        new_duals = false;
        return {};
    }
    degenerate += limit.degenerate;
    note_.step = limit.step;
    take_step(count, limit);

    const Integer position = limit.blocking->position, leaving = limit.blocking->variable;
    if (leaving == entering) {
        p_.status[entering] = price.increases ? Status::at_upper : Status::at_lower;
        note_.pivot = 0.0;
        new_duals = !is_feasible();
        return {};
    }
    new_duals = true;
    note_.left_basis = leaving + 1;
    note_.pivot = -limit.blocking->rate;
    p_.status[entering] = Status::basic;
    p_.status[leaving] = stopped_at(leaving, limit.at_lower);
    p_.listed[position] = entering;
    if (!basis_.replace(position)) demand(Demand::update);
    return {};
}

}  // namespace xel::optim::sparse
