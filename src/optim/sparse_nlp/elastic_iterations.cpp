#include "optim/sparse_nlp/elastic_iterations.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim::sparse {
namespace {

// Part of the tolerance that programs are solved to where there are nonlinear rows. Their solver counts a reduced cost
// for as far as the variable is from 0, which is a thousand and more in its units. Among linear rows alone that costs
// more than it gains: the steps make up for it.
constexpr double finer = 1e-3;

}  // namespace

ElasticIterations::ElasticIterations(Program& program, Basis& basis, const SimplexRules& rules,
                                     Integer most_superbasics, Quadratic& quadratic, Integer elastic_rows,
                                     SimplexMonitor& monitor)
    : QuadraticIterations(program, basis, rules, most_superbasics, quadratic, monitor),
      elastic_rows_(elastic_rows),
      arrays_(array(side_, elastic_rows), array(lower_, elastic_rows), array(upper_, elastic_rows))
{
    if (arrays_) std::fill_n(side_, elastic_rows, Side::within);
}

// ---- Bounds ----

void ElasticIterations::relax(Integer i, Side side)
{
    const Integer j = p_.a.n + i;
    side_[i] = side;
    lower_[i] = p_.lower[j];
    upper_[i] = p_.upper[j];
    p_.lower[j] = side == Side::below ? -p_.infinity : upper_[i];
    p_.upper[j] = side == Side::below ? lower_[i] : p_.infinity;
}

void ElasticIterations::restore(Integer i)
{
    side_[i] = Side::within;
    p_.lower[p_.a.n + i] = lower_[i];
    p_.upper[p_.a.n + i] = upper_[i];
}

void ElasticIterations::restore_bounds()
{
    for (Integer i = 0; i < elastic_rows_; ++i)
        if (side_[i] != Side::within) restore(i);
}

void ElasticIterations::relax_bounds()
{
    for (Integer k = 0; is_elastic() && k < p_.free_variables(); ++k) {
        const Integer j = p_.listed[k], i = j - p_.a.n;
        if (i < 0 || i >= elastic_rows_ || side_[i] != Side::within) continue;
        if (p_.lower[j] - p_.x[j] > tolerance_.now) relax(i, Side::below);
        else if (p_.x[j] - p_.upper[j] > tolerance_.now) relax(i, Side::above);
    }
}

Status ElasticIterations::stopped_at(Integer j, bool lower)
{
    const Integer i = j - p_.a.n;
    if (i >= 0 && i < elastic_rows_ && side_[i] != Side::within) {
        lower = side_[i] == Side::below;
        restore(i);
    }
    return QuadraticIterations::stopped_at(j, lower);
}

// ---- Costs ----

void ElasticIterations::add_costs()
{
    for (Integer k = 0; is_elastic() && k < p_.free_variables(); ++k) {
        const Integer i = p_.listed[k] - p_.a.n;
        if (i < 0 || i >= elastic_rows_ || side_[i] == Side::within) continue;
        gradient_[k] += side_[i] == Side::below ? -weight_ : weight_;
    }
}

// While others are infeasible, the sum of infeasibilities has no prices.
void ElasticIterations::add_excess(IterationNote& note) const
{
    note.stretched = 0;
    note.excess = 0.0;
    for (Integer i = 0; is_elastic() && i < elastic_rows_; ++i) {
        const Integer j = p_.a.n + i;
        if (side_[i] == Side::within || is_nonbasic(p_.status[j])) continue;
        const double beyond = side_[i] == Side::below ? p_.upper[j] - p_.x[j] : p_.x[j] - p_.lower[j];
        if (!(beyond > 0.0)) continue;
        ++note.stretched;
        note.excess += beyond;
    }
    note.value += (is_feasible() ? p_.sign * weight_ : 1.0) * note.excess;
}

// One tolerance for all iterations, since another program follows. An elastic variable on a bound may pass it where
// that is worth the price.
Price ElasticIterations::choose_variable()
{
    const double tolerance = (elastic_rows_ > 0 ? finer : 1.0) * rules_.optimality * dual_norm;
    Price best =
        pricing_.choose(p_, is_feasible(), duals, slope, is_feasible() ? p_.nonlinear : 0, tolerance, reduced_costs);
    if (!is_elastic()) return best;
    const double price = is_feasible() ? weight_ : 0.0;
    double gain = best.pays ? std::fabs(best.reduced_cost) : tolerance;
    Side side = Side::within;
    for (Integer i = 0; i < elastic_rows_; ++i) {
        const Integer j = p_.a.n + i;
        const Status status = p_.status[j];
        if (!is_nonbasic(status) || status == Status::between || is_aside(j)) continue;
        if (side_[i] != Side::within) restore(i);
        if (status != Status::at_upper && duals[i] - price > gain) {
            gain = duals[i] - price;
            best = {j, gain, false, true};
            side = Side::below;
        }
        if (status != Status::at_lower && -duals[i] - price > gain) {
            gain = -duals[i] - price;
            best = {j, -gain, true, true};
            side = Side::above;
        }
    }
    if (side != Side::within) relax(best.variable - p_.a.n, side);
    return best;
}

}  // namespace xel::optim::sparse
