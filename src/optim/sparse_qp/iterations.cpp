#include "optim/sparse_qp/iterations.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {

Iterations::Iterations(Program& program, Basis& basis, const IterationRules& rules, Monitor& monitor)
    : p_(program),
      basis_(basis),
      rules_(rules),
      monitor_(monitor),
      arrays_(array(duals, program.a.m), array(reduced_costs, program.a.variables()), array(column_.value, program.a.m),
              array(column_.index, program.a.m), array(gradient_, program.a.variables()),
              array(moves_, program.a.variables() + std::ptrdiff_t{1}))
{
    if (!arrays_) return;
    column_.begin(program.a.m);
    std::fill_n(duals, program.a.m, 0.0);
    std::fill_n(reduced_costs, program.a.variables(), 0.0);
}

Ending Iterations::run(Aim aim)
{
    begin(aim);
    bool new_duals = true;
    for (;;) {
        if (needs_factors_ || needs_basics_) {
            if (const Ending ending = refresh(false); ending != Ending::optimal) return ending;
            new_duals = true;
        }
        const bool just_feasible = infeasible > 0 && count_infeasibilities();
        if (just_feasible && is_feasibility(aim)) {
            std::fill_n(duals, p_.a.m, 0.0);
            tell(true, 0.0);
            return Ending::optimal;
        }
        if (new_duals) compute_duals();
        tell(just_feasible, p_.objective == none ? 0.0 : p_.x[p_.objective] * p_.scale);

        const double tolerance = rules_.optimality * dual_norm;
        Price price = pricing_.choose(p_, is_feasible(), duals, nullptr, 0, tolerance, reduced_costs);
        if (!price.pays) {
            if (const Price between = Pricing::choose_between(p_, reduced_costs); between.pays) price = between;
        }
        if (!price.pays) {
            if (goes_on_at_optimum(price, 0.0)) continue;
            return is_feasible() ? Ending::optimal : Ending::infeasible;
        }
        if (iterations >= rules_.most_iterations) return Ending::iteration_limit;
        ++iterations;
        ++basis_.since;
        if (const Ending ending = simplex_step(price, new_duals); ending != Ending::optimal) return ending;
        after_step();
    }
}

void Iterations::begin(Aim aim)
{
    aim_ = aim;
    pricing_.begin(rules_.sections);
    tolerance_.begin(rules_.feasibility, rules_.reset_every);
    infeasible = 1;
    needs_factors_ = true;
    needs_basics_ = was_feasible_ = false;
    demand_ = Demand::start;
    note_ = {};
    note_.aim = aim;
}

Ending Iterations::refresh(bool choose)
{
    if (!needs_factors_ && !basis_.correct()) demand(Demand::residual);
    if (needs_factors_)
        if (const Ending ending = basis_.factorise(demand_, choose); ending != Ending::optimal) return ending;
    needs_factors_ = needs_basics_ = false;
    demand_ = Demand::start;
    infeasible = 1;  // until they are counted
    return Ending::optimal;
}

void Iterations::demand(Demand reason)
{
    demand_ = reason;
    needs_factors_ = true;
}

bool Iterations::count_infeasibilities()
{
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

void Iterations::compute_duals()
{
    if (is_feasible()) {
        std::fill_n(gradient_, p_.a.m, 0.0);
        if (p_.objective != none && !is_feasibility(aim_)) gradient_[basis_.objective_position] = p_.sign * p_.scale;
    }
    solve_duals();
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
    dual_norm = std::max(1.0, sum / std::sqrt(1.0 * p_.a.m));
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
    return needs_factors_;
}

void Iterations::after_step()
{
    tolerance_.now += tolerance_.growth;
    if (iterations % rules_.reset_every == 0)
        if (const Integer moved = tolerance_.reset(p_, iterations); moved > 0) {
            monitor_.nonbasics_reset(moved);
            needs_basics_ = true;
        }
    if (needs_factors_) return;
    const double elements = 1.0 * basis_.factors.factors().l + basis_.factors.factors().u;
    if (basis_.updates >= rules_.factorise_every - 1) {
        demand(Demand::frequency);
    } else if (basis_.updates >= 20 && elements > 2.0 * basis_.fresh_elements) {
        monitor_.factors_have_grown(elements / basis_.fresh_elements);
        demand(Demand::growth);
    } else if (basis_.since % rules_.check_every == 0 && !needs_basics_ && !basis_.is_accurate()) {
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
    if (change.has_many() || change.count > p_.a.m / 16) {
        for (Integer position = 0; position < p_.a.m; ++position) add(position);
    } else {
        for (Integer k = 0; k < change.count; ++k) add(change.index[k]);
    }
    return count;
}

void Iterations::take_step(Integer count, const StepLimit& limit) const
{
    for (Integer k = 0; k < count; ++k) p_.x[moves_[k].variable] += limit.step * moves_[k].rate;
    if (limit.exact) p_.x[limit.blocking->variable] = limit.bound;
}

Ending Iterations::simplex_step(const Price& price, bool& new_duals)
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
        monitor_.unbounded(entering + 1, price.increases);
        return Ending::unbounded;
    }
    degenerate += limit.degenerate;
    note_.step = limit.step;
    take_step(count, limit);

    const Integer position = limit.blocking->position, leaving = limit.blocking->variable;
    if (leaving == entering) {
        p_.status[entering] = price.increases ? Status::at_upper : Status::at_lower;
        note_.pivot = 0.0;
        new_duals = !is_feasible();
        return Ending::optimal;
    }
    new_duals = true;
    note_.left_basis = leaving + 1;
    note_.pivot = -limit.blocking->rate;
    p_.status[entering] = Status::basic;
    p_.status[leaving] = p_.lower[leaving] == p_.upper[leaving] ? Status::fixed
                       : limit.at_lower                         ? Status::at_lower
                                                                : Status::at_upper;
    p_.listed[position] = entering;
    if (!basis_.replace(position)) demand(Demand::update);
    return Ending::optimal;
}

}  // namespace xel::optim::sparse
