#include "optim/sparse_qp/quadratic_iterations.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {
namespace {

// The rounding errors of sums of products of H and long solves, relative to the sizes of their terms.
constexpr double product_rounding = 100.0 * precision;

}  // namespace

QuadraticIterations::QuadraticIterations(Program& program, Basis& basis, const SimplexRules& rules,
                                         Integer most_superbasics, Quadratic& quadratic, SimplexMonitor& monitor)
    : Iterations(program, basis, rules, monitor),
      quadratic_(quadratic),
      most_superbasics_(most_superbasics),
      columns_(quadratic.columns()),
      arrays_(array(slope, columns_), array(reduced_gradient_, most_superbasics), array(direction_, most_superbasics),
              array(row_, most_superbasics), array(movement_, columns_), array(product_, columns_),
              array(residual_, rules.most_factored < most_superbasics ? most_superbasics : 0),
              array(conjugate_, rules.most_factored < most_superbasics ? most_superbasics : 0),
              array(divided_, rules.most_factored < most_superbasics ? most_superbasics : 0),
              array(free_, rules.most_factored < most_superbasics ? columns_ : 0),
              array(spread_, quadratic.is_pure() ? columns_ : 0), array(image_, quadratic.is_pure() ? columns_ : 0))
{
}

ProgramEnding QuadraticIterations::run_quadratic(Aim aim)
{
    begin(aim);
    iterates_ = covers_ = polished_ = false;
    full_steps_ = 0;
    first_iteration_ = iterations;
    first_superbasics_ = p_.superbasics;
    gradient_before_ = 0.0;
    steepest_ = quadratic_.is_pure() ? largest_cost() : 0.0;
    newest_ = {};
    bool new_duals = true;
    for (;;) {
        if (needs_factors_ || needs_basics_) {
            if (const Halt halt = refresh(choose_basis_)) return *halt;
            has_factor_ = has_factor_ && !std::exchange(basis_.changed, false);
            choose_basis_ = false;
            new_duals = true;
        }
        const bool just_feasible = infeasible > 0 && count_infeasibilities();
        if (just_feasible && is_feasibility(aim)) {
            tell(true, 0.0);
            return ProgramEnding::optimal;
        }
        if (just_feasible)
            if (const Halt halt = begin_feasible()) return *halt;
        if (new_duals) find_gradients();
        if (is_worn()) {
            if (const Halt halt = form_factor()) return *halt;
            find_gradients();
        }
        if (!covers_) covers_ = is_feasible() ? last_diagonal_counts() : p_.superbasics == 0;
        note_.gradient_norm = gradient_norm_;
        if (monitor_.wants_iterations()) note_.condition = has_factor_ ? factor_.condition() : 0.0;
        tell(just_feasible, value + p_.linear_value());

        if (is_feasible() && gradient_vanishes() && !covers_ && p_.superbasics > 0) set_newest_aside();
        Price price;
        if (pricing_is_due()) {
            const bool is_final = gradient_vanishes() || full_steps_ >= enough_steps() || polished_;
            full_steps_ = 0;
            const double falling = is_feasible() ? objective_ : infeasibility;
            price = choose_variable();
            polished_ = !price.pays && !is_final;
            if (!polished_ && !price.pays) {
                const bool is_weak = gave_up_some();
                if (take_back(falling) || goes_on_at_optimum(price, gradient_norm_)) continue;
                if (is_feasible()) return is_weak ? ProgramEnding::weak : ProgramEnding::optimal;
                if (const Halt halt = end_infeasible()) return *halt;
                continue;
            }
            if (price.pays && p_.superbasics == most_superbasics_) return ProgramEnding::superbasic_limit;
        } else if (needs_factors_) {
            continue;
        }
        if (iterations >= rules_.most_iterations || (rules_.hurries && stagnates()))
            return ProgramEnding::iteration_limit;
        ++iterations;
        ++basis_.since;
        const Halt halt = step(price);
        new_duals = true;
        if (halt == ProgramEnding::weak) {
            set_newest_aside();
            continue;
        }
        if (halt) return *halt;
        after_step();
    }
}

// The newest superbasic variable gained nothing, or no curvature holds it where the gradient vanishes. The others go on
// without it.
void QuadraticIterations::set_newest_aside()
{
    const Integer k = p_.superbasics - 1, variable = p_.listed[p_.a.m + k];
    set_aside(variable, reason_for(reduced_gradient_[k]));
    p_.release(variable);
    drop_superbasic(k);
    covers_ = false;
}

// ---- At each feasible point that follows a factorisation ----

Halt QuadraticIterations::begin_feasible()
{
    value = columns_ > 0 ? quadratic_.evaluate(p_.x, slope) : 0.0;
    objective_ = p_.sign * (value + p_.linear_value());
    iterates_ = p_.superbasics > rules_.most_factored;
    if (iterates_) {
        has_factor_ = false;
        covers_ = true;
        return {};
    }
    if (has_factor_ || p_.superbasics == 0) {
        has_factor_ = true;
        factor_.resize(p_.superbasics);
        return {};
    }
    if (const Halt halt = form_factor()) return halt;
    has_factor_ = covers_ = true;
    return {};
}

// row_ := column k of Z'H Z.
void QuadraticIterations::reduce_column(Integer k)
{
    std::fill_n(row_, p_.superbasics, 0.0);
    row_[k] = 1.0;
    multiply_reduced(row_, row_);
    double largest = 0.0, largest_product = 0.0;
    for (Integer j = 0; j < columns_; ++j) {
        largest = std::max(largest, std::fabs(movement_[j]));
        largest_product = std::max(largest_product, std::fabs(product_[j]));
    }
    if (largest > 0.0) hessian_size_ = std::max(hessian_size_, largest_product / largest);
}

// The size of the terms that make up the curvature along movement_, if that is so small beside H that they may have
// cancelled; else 0. H times the same moves at other speeds tells it, and in any units of the variables.
double QuadraticIterations::size_of_cancelled_terms()
{
    constexpr double small = 1e-6;  // beside H
    if (!quadratic_.is_pure()) return 0.0;
    const auto multiply_at_other_speeds = [&](const auto& speed) {
        double factor = 0.0;
        for (Integer j = 0; j < columns_; ++j) {
            spread_[j] = speed(j);
            if (spread_[j] == 0.0) continue;
            factor = next_factor(factor);
            spread_[j] *= 2.0 * factor - 1.0;
        }
        quadratic_.multiply(spread_, image_);
    };
    if (norm_ == 0.0) {
        multiply_at_other_speeds([](Integer) { return 1.0; });
        for (Integer j = 0; j < columns_; ++j) norm_ = std::max(norm_, std::fabs(image_[j]));
    }
    const double square = dot_in_parts(columns_, movement_, movement_);
    if (std::fabs(dot_in_parts(columns_, movement_, product_)) > small * norm_ * square) return 0.0;
    multiply_at_other_speeds([&](Integer j) { return movement_[j]; });
    double size = 0.0;
    for (Integer j = 0; j < columns_; ++j) size += std::fabs(spread_[j] * image_[j]);
    return size;
}

// reduced := Z' v, for a v on the columns of the Hessian.
void QuadraticIterations::project(const double v[], double reduced[])
{
    SparseVector &on_basis = basis_.by_column, &y = basis_.by_row;
    for (Integer k = 0; k < p_.a.m; ++k)
        if (const Integer j = p_.listed[k]; j < columns_ && v[j] != 0.0) on_basis.add(k, v[j]);
    basis_.solve_transposed(on_basis, y);
    for (Integer k = 0; k < p_.superbasics; ++k) {
        const Integer j = p_.listed[p_.a.m + k];
        reduced[k] = (j < columns_ ? v[j] : 0.0) - p_.a.times(j, y.value);
    }
    y.clear();
}

// The reduced Hessian column by column, and its factor.
Halt QuadraticIterations::form_factor()
{
    if (!factor_.reserve(p_.superbasics)) return ProgramEnding::no_memory;
    is_fresh_ = true;
    factor_.resize(p_.superbasics);
    const bool any_units = quadratic_.is_pure();
    double largest = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        reduce_column(k);
        double* const column = factor_.column(k);
        // Both halves of the symmetric matrix have been computed; their means are kept.
        for (Integer i = 0; i < k; ++i) column[i] = 0.5 * (column[i] + row_[i]);
        column[k] = row_[k];
        for (Integer i = k + 1; i < p_.superbasics; ++i) factor_.column(i)[k] = row_[i];
        largest = std::max(largest, std::fabs(row_[k]));
        if (std::fabs(column[k]) <= left_by_rounding(column[k])) column[k] = 0.0;
    }
    // In any units, each pivot is compared with its own column alone.
    const double smallest = any_units ? 0.0 : std::max(1.0, largest) / rules_.worst_condition;
    const Integer count = p_.superbasics;
    const TriangularFactor::Rank found = factor_.factorise(smallest);
    if (found.rank == count) return {};
    monitor_.hessian_singular(found.rank, found.rejected, smallest);
    if (found.rejected < -smallest) {
        p_.superbasics = found.rank + 1;
        const bool is_indefinite = bends_down(smallest);
        p_.superbasics = count;
        if (is_indefinite) return ProgramEnding::indefinite;
    }
    for (Integer k = found.rank; k < count; ++k) p_.release(p_.listed[p_.a.m + k]);
    p_.superbasics = found.rank;
    factor_.resize(found.rank);
    return {};
}

// The factor is full of rounding errors where it says that H has a negative curvature. Whether that is so, H itself
// tells along the direction concerned.
bool QuadraticIterations::bends_down(double smallest)
{
    follow_last();
    const Bend bend = measure_bend(extend_direction());
    return p_.sign * bend.curvature < -std::max(smallest, bend.rounding);
}

bool QuadraticIterations::update_factor(const double y[], double a, const double h[], double b, double factor)
{
    const Integer count = p_.superbasics;
    if (!has_factor_ || needs_factors_) return false;
    // With R'q = Z'h / root(b), which has length 1 if h comes from a change of the superbasic variables alone,
    //     (R + q (u - R'q)')' (R + q (u - R'q)') = R'R + u u' - R'q q'R.
    project(h, row_);
    for (Integer k = 0; k < count; ++k) row_[k] /= std::sqrt(b);
    std::copy_n(row_, count, direction_);
    const double root = std::sqrt(factor);
    for (Integer k = 0; k < count; ++k)
        for (Integer i = 0; i <= k; ++i) factor_.column(k)[i] *= root;
    factor_.solve_transposed(count, direction_);
    const double square = dot_in_parts(count, direction_, direction_);
    if (!(std::fabs(square - 1.0) <= 1e-6)) return false;
    project(y, reduced_gradient_);
    for (Integer k = 0; k < count; ++k) row_[k] = reduced_gradient_[k] / std::sqrt(a) - row_[k];
    factor_.add(direction_, row_);
    is_fresh_ = false;
    return true;
}

// The duals, and what the superbasic variables gain by moving.
void QuadraticIterations::find_gradients()
{
    if (is_feasible()) {
        for (Integer k = 0; k < p_.free_variables(); ++k) {
            const Integer j = p_.listed[k];
            gradient_[k] = j < columns_ ? p_.sign * slope[j] : 0.0;
        }
        if (p_.objective != none) gradient_[basis_.objective_position] = p_.sign * p_.scale;
        add_costs();
    }
    solve_duals();
    if (is_feasible() && quadratic_.is_pure()) {
        // Where all slopes vanish, they are rounding errors of their terms.
        constexpr double least = 0.01;
        for (Integer j = 0; j < columns_; ++j)
            steepest_ = std::max({steepest_, std::fabs(slope[j]), least * hessian_size_ * std::fabs(p_.x[j])});
        compare_slopes_in_their_units();
    }
    gradient_norm_ = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        const Integer place = p_.a.m + k;
        reduced_gradient_[k] = gradient_[place] - p_.a.times(p_.listed[place], duals);
        gradient_norm_ = std::max(gradient_norm_, std::fabs(reduced_gradient_[k]));
    }
}

bool QuadraticIterations::last_diagonal_counts() const
{
    if (iterates_) return true;
    if (!has_factor_) return false;
    if (p_.superbasics == 0) return true;
    const Integer last = p_.superbasics - 1;
    const double diagonal = factor_.diagonal(last);
    return diagonal * diagonal > smallest_square(last);
}

// A Newton step leaves no gradient, unless the changes since the factor was formed have spoilt it.
bool QuadraticIterations::is_worn()
{
    constexpr double left = 1e-6;             // of the gradient before the step
    constexpr double slope_rounding = 1e-10;  // of slopes, relative to their size: no factor does better
    const double before = std::exchange(gradient_before_, 0.0);
    return is_feasible() && has_factor_ && !is_fresh_ && before > 0.0 &&
           gradient_norm_ > std::max(left * before, slope_rounding * slope_size_);
}

// What the square of diagonal element k of the factor must exceed to count. It is the difference of numbers as large as
// the square of its column, whose rounding errors say nothing. A model's other diagonal elements have the same size.
double QuadraticIterations::smallest_square(Integer k) const
{
    const double* const column = factor_.column(k);
    double square = dot_in_parts(k, column, column);
    if (!quadratic_.is_pure()) {
        const double largest = k == 0 ? 1.0 : factor_.largest_diagonal(k);
        square = std::max(square, largest * largest);
    }
    return square / rules_.worst_condition;
}

// Whether the superbasic variables have done what they can.
bool QuadraticIterations::pricing_is_due()
{
    // More than this part of the slopes' size, after two steps that should have left nothing, shows a bad basis.
    constexpr double much = 1e-4;
    constexpr double little = 0.01;  // of what a variable must gain to enter
    if (!is_feasible()) return gradient_vanishes();
    if (full_steps_ >= 2 && gradient_norm_ > much * slope_size_ && basis_.since > 0) {
        full_steps_ = 0;
        choose_basis_ = true;
        demand(Demand::better_basis);
        return false;
    }
    // What is left after a Newton step seldom matters for the choice of the next variable. At the end it does.
    const bool settled = covers_ && gradient_norm_ <= little * rules_.optimality * slope_size_;
    return gradient_vanishes() || settled || full_steps_ >= enough_steps();
}

// Without a factor each iteration solves for a whole Newton step anew. That pays while at least half of them free a
// variable, or hold one, for good.
bool QuadraticIterations::stagnates() const
{
    constexpr Integer enough = 5;  // fewer tell nothing yet
    const Integer done = iterations - first_iteration_, gained = std::abs(p_.superbasics - first_superbasics_);
    return iterates_ && done >= enough && 2 * gained < done;
}

// ---- One iteration ----

// The quadratic part along the moves; movement_ and product_ are theirs.
QuadraticIterations::Bend QuadraticIterations::measure_bend(Integer count)
{
    Bend bend;
    if (columns_ == 0) return bend;
    std::fill_n(movement_, columns_, 0.0);
    double fastest = 0.0;
    for (Integer k = 0; k < count; ++k) {
        if (moves_[k].variable < columns_) movement_[moves_[k].variable] = moves_[k].rate;
        fastest = std::max(fastest, std::fabs(moves_[k].rate));
    }
    quadratic_.multiply(movement_, product_);
    double square = 0.0;
    for (Integer j = 0; j < columns_; ++j) {
        bend.slope += slope[j] * movement_[j];
        bend.curvature += product_[j] * movement_[j];
        square += movement_[j] * movement_[j];
    }
    // Elements that should be zero are wrong in the size of the others.
    const double error = product_rounding * fastest, least = hessian_size_ * error * error;
    if (has_factor_ && quadratic_.is_pure()) {
        // The rows make these errors, by way of basic variables in H. Without any, a slow move may just have a large
        // unit.
        const bool has_basics = std::any_of(p_.listed, p_.listed + p_.a.m, [&](Integer j) { return j < columns_; });
        bend.rounding = std::max(product_rounding * size_of_cancelled_terms(), has_basics ? least : 0.0);
        if (!(std::fabs(bend.curvature) <= bend.rounding)) return bend;
        // H z = 0 as far as one can see: the quadratic part has no slope either, and only the costs can fall.
        bend.slope = bend.curvature = 0.0;
        std::fill_n(product_, columns_, 0.0);
        return bend;
    }
    bend.rounding = hessian_size_ * product_rounding * square + least;
    return bend;
}

// The step ends at the minimum along its direction, before any bound.
StepLimit QuadraticIterations::stop_at_minimum()
{
    gradient_before_ = std::max(gradient_norm_, std::fabs(reduced_gradient_[p_.superbasics - 1]));
    ++full_steps_;
    const double length = covers_ ? 1.0 : -directional_ / curvature_;
    covers_ = covers_ || last_diagonal_counts();
    return {nullptr, length, 0.0, 0.0, false, false, false};
}

void QuadraticIterations::stop_at_bound(bool had_superbasics, StepLimit& limit)
{
    full_steps_ = 0;
    polished_ = false;  // the gradient that was to vanish is still there
    degenerate += limit.degenerate;
    const VariableMove& blocking = *limit.blocking;
    if (had_superbasics && !((limit.bound - p_.x[blocking.variable]) / blocking.rate > 0.0)) {
        limit.step = 0.0;
        limit.exact = false;
    }
}

// Follows the objective and the slopes along a step.
void QuadraticIterations::advance_objective(double step, const Bend& bend, double change)
{
    value += step * bend.slope + 0.5 * bend.curvature * step * step;
    objective_ += change;
    if (step > 0.0)
        for (Integer j = 0; j < columns_; ++j) slope[j] += step * product_[j];
}

// What the slope along direction_ must exceed to say something: where the objective is flat, rounding errors would lead
// as far as there are no bounds.
double QuadraticIterations::rounding_of_slope() const
{
    double terms = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        const Integer place = p_.a.m + k;
        terms += p_.a.size_of_terms(p_.listed[place], duals, std::fabs(gradient_[place])) * std::fabs(direction_[k]);
    }
    return product_rounding * terms;
}

// Tells of its direction, in this order, that it doesn't descend, isn't finite, has no end (the objective has no bound,
// unless its slope may be a rounding error), or isn't worth a step. Else the step goes to the minimum, or to the first
// bound.
Halt QuadraticIterations::step(const Price& price)
{
    const bool had_superbasics = p_.superbasics > 0;
    if (price.pays)
        if (const Halt halt = add_superbasic(price)) return halt;

    const bool newton = (has_factor_ || iterates_) && is_feasible();
    find_direction(newton);
    const Integer count = extend_direction();
    if (newton && !covers_ && !descends(count)) return ProgramEnding::weak;

    double length = 0.0;
    for (Integer k = 0; k < count; ++k) length += std::fabs(moves_[k].rate);
    const Bend bend = newton ? measure_bend(count) : Bend{};
    if (!is_finite(length + bend.curvature)) return ProgramEnding::inaccurate;
    if (newton) {
        const double curvature = std::max(p_.sign * bend.curvature, 0.0);
        covers_ = covers_ && curvature > 0.5 * curvature_;  // else the factor is wrong about it
        if (!covers_) curvature_ = curvature;
    }

    StepRules rules{tolerance_, rules_.smallest_pivot * length, rules_.longest_step / length};
    if (quadratic_.is_pure()) rules.following = p_.a.m;
    StepLimit limit = find_limit(p_, moves_, count, !is_feasible(), rules);
    const bool reaches_minimum = newton && (covers_ ? 1.0 < limit.longest : -directional_ < limit.longest * curvature_);
    if (limit.blocking == nullptr && !reaches_minimum) {
        const bool descends_for_ever =
            -directional_ > rounding_of_slope() &&
            is_credible_ray(p_.listed[p_.free_variables() - 1], reduced_gradient_[p_.superbasics - 1]);
        ray_moves_columns = std::any_of(moves_, moves_ + count, [&](const VariableMove& move) {
            return move.variable < columns_ && std::fabs(move.rate) > rules.smallest_rate;
        });
        return descends_for_ever ? ProgramEnding::unbounded : ProgramEnding::weak;
    }
    const bool covered = covers_;
    if (reaches_minimum) limit = stop_at_minimum();
    else stop_at_bound(had_superbasics, limit);
    note_.step = limit.step;

    if (newton) {
        const double change = limit.step * directional_ + 0.5 * curvature_ * limit.step * limit.step;
        // On the way to a bound even the tiniest gain counts, unless it may be a rounding error: the bound is new.
        constexpr double objective_rounding = 10.0 * precision;  // relative to its value
        const double least =
            reaches_minimum ? objective_rounding * std::fabs(objective_) : limit.step * rounding_of_slope();
        if (!covered && !limit.degenerate && !(change <= -least)) return ProgramEnding::weak;
        advance_objective(limit.step, bend, change);
    }
    take_step(count, limit);
    note_.pivot = 0.0;
    if (limit.blocking != nullptr) meet_bound(limit);
    // A variable that came and went without a move would do so for ever.
    if (price.pays && limit.step == 0.0 && is_nonbasic(p_.status[newest_.variable]))
        set_aside(newest_.variable, reason_for(price.reduced_cost));
    if (newest_.variable >= p_.a.n && p_.superbasics > 0 && p_.listed[p_.free_variables() - 1] == newest_.variable &&
        price.pays)
        return exchange_slack();
    return {};
}

Halt QuadraticIterations::add_superbasic(const Price& price)
{
    const Integer j = price.variable;
    newest_ = price;
    note_.entered = j + 1;
    note_.reduced_cost = price.reduced_cost;
    covers_ = false;
    p_.status[j] = Status::superbasic;
    p_.listed[p_.free_variables()] = j;
    ++p_.superbasics;
    if (has_factor_) {
        if (const Halt halt = extend_factor()) return halt;
    }
    if (iterates_) covers_ = is_feasible();
    const Integer k = p_.superbasics - 1;
    gradient_[p_.a.m + k] = is_feasible() && j < columns_ ? p_.sign * slope[j] : 0.0;
    reduced_gradient_[k] = price.reduced_cost;
    if (!is_feasible() && price.reduced_cost == 0.0) reduced_gradient_[k] = price.increases ? -1.0 : 1.0;
    return {};
}

// The column of the factor for the newest superbasic variable.
Halt QuadraticIterations::extend_factor()
{
    const Integer k = p_.superbasics - 1;
    if (!factor_.reserve(k + 1)) return ProgramEnding::no_memory;
    factor_.resize(k + 1);
    double square = 0.0;
    double* const column = factor_.column(k);
    std::fill_n(column, k, 0.0);
    if (columns_ > 0) {
        reduce_column(k);
        std::copy_n(row_, k, column);
        factor_.solve_transposed(k, column);
        square = row_[k];
        for (Integer i = 0; i < k; ++i) square -= column[i] * column[i];
    }
    const double smallest = std::max(smallest_square(k), left_by_rounding(square));
    column[k] = std::sqrt(std::max(square, 0.0));
    if (is_feasible()) covers_ = square > smallest;
    const bool is_indefinite = square < -smallest && bends_down(smallest);
    if (square < 0.0) monitor_.hessian_indefinite(is_indefinite, square, smallest);
    if (is_indefinite) return ProgramEnding::indefinite;
    return {};
}

// Finds the direction of the superbasic variables, with the slope and the curvature along it.
void QuadraticIterations::find_direction(bool newton)
{
    const Integer count = p_.superbasics;
    curvature_ = 0.0;
    if (!newton) {
        for (Integer k = 0; k < count; ++k) direction_[k] = -reduced_gradient_[k];
    } else if (iterates_) {
        solve_by_gradients();
    } else if (covers_) {
        std::copy_n(reduced_gradient_, count, direction_);
        factor_.solve_transposed(count, direction_);
        for (Integer k = 0; k < count; ++k) curvature_ += direction_[k] * direction_[k];
        factor_.solve(count, direction_);
        for (Integer k = 0; k < count; ++k) direction_[k] = -direction_[k];
    } else {
        const double last = factor_.diagonal(count - 1);
        curvature_ = last * last;
        follow_last();
    }
    directional_ = 0.0;
    for (Integer k = 0; k < count; ++k) directional_ += reduced_gradient_[k] * direction_[k];
}

// direction_ := the last superbasic variable alone, with the others staying optimal.
void QuadraticIterations::follow_last()
{
    const Integer last = p_.superbasics - 1;
    std::copy_n(factor_.column(last), last, direction_);
    factor_.solve(last, direction_);
    for (Integer k = 0; k < last; ++k) direction_[k] = -direction_[k];
    direction_[last] = 1.0;
}

// divided_ := residual_, about as the Hessian divides it. Returns the product of the two.
double QuadraticIterations::divide_residual()
{
    const Integer* const superbasic = p_.listed + p_.a.m;
    std::fill_n(movement_, columns_, 0.0);
    for (Integer k = 0; k < p_.superbasics; ++k)
        if (superbasic[k] < columns_) movement_[superbasic[k]] = residual_[k];
    quadratic_.divide(movement_, free_, product_);
    double sum = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        divided_[k] = superbasic[k] < columns_ ? product_[superbasic[k]] : residual_[k];
        sum += residual_[k] * divided_[k];
    }
    return sum;
}

// direction_ := nearly the Newton step by the method of conjugate gradients, and its curvature. A Hessian that can be
// divided by where no rows are in the way needs few steps.
void QuadraticIterations::solve_by_gradients()
{
    constexpr Integer most_steps = 300;
    constexpr double sufficient = 1e-4;  // more accuracy saves no steps of the nonlinear search
    const Integer count = p_.superbasics;
    std::fill_n(direction_, count, 0.0);
    std::fill_n(free_, columns_, 0.0);
    for (Integer k = 0; k < count; ++k) {
        residual_[k] = -reduced_gradient_[k];
        if (const Integer j = p_.listed[p_.a.m + k]; j < columns_) free_[j] = 1.0;
    }
    double square = divide_residual();
    std::copy_n(divided_, count, conjugate_);
    const double negligible_square = sufficient * sufficient * square;
    double steepest = 0.0;  // of the curvatures met
    for (Integer steps = 0; steps < most_steps && square > negligible_square; ++steps) {
        multiply_reduced(conjugate_, row_);
        const double curvature = dot_in_parts(count, conjugate_, row_);
        const double length = dot_in_parts(count, conjugate_, conjugate_);
        steepest = std::max(steepest, curvature / length);
        if (!(curvature > precision * steepest * length)) {
            if (steps == 0) std::copy_n(conjugate_, count, direction_);
            break;
        }
        const double step = square / curvature, before = square;
        for (Integer k = 0; k < count; ++k) {
            direction_[k] += step * conjugate_[k];
            residual_[k] -= step * row_[k];
        }
        square = divide_residual();
        for (Integer k = 0; k < count; ++k) conjugate_[k] = divided_[k] + square / before * conjugate_[k];
    }
    // What is left of the gradient is orthogonal to the step.
    for (Integer k = 0; k < count; ++k) curvature_ -= reduced_gradient_[k] * direction_[k];
}

// column_ := how the basic variables move against the superbasic ones when these go by v / unit.
void QuadraticIterations::solve_followers(const double v[], double unit)
{
    SparseVector& change = basis_.by_row;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        const double share = v[k] / unit;
        if (share != 0.0)
            p_.a.each(p_.listed[p_.a.m + k], [&](Integer i, double element) { change.add(i, element * share); });
    }
    basis_.factors.solve(change, column_);
}

// product := Z'H Z v, where the columns of Z are the moves of the superbasic variables with the basic ones following.
// They may be the same array; movement_ and product_ are left as Z v and H Z v.
void QuadraticIterations::multiply_reduced(const double v[], double product[])
{
    solve_followers(v, 1.0);
    std::fill_n(movement_, columns_, 0.0);
    column_.each([&](Integer position, double value) {
        if (const Integer j = p_.listed[position]; j < columns_) movement_[j] = -value;
    });
    column_.clear();
    for (Integer k = 0; k < p_.superbasics; ++k)
        if (const Integer j = p_.listed[p_.a.m + k]; j < columns_) movement_[j] = v[k];
    quadratic_.multiply(movement_, product_);
    project(product_, product);
    for (Integer k = 0; k < p_.superbasics; ++k) product[k] *= p_.sign;
}

// The basic variables follow. Returns how many variables move.
Integer QuadraticIterations::extend_direction()
{
    double length = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) length += std::fabs(direction_[k]);
    solve_followers(direction_, length);
    Integer count = list_moves(column_, -length);
    column_.clear();
    for (Integer k = 0; k < p_.superbasics; ++k) moves_[count++] = {p_.listed[p_.a.m + k], direction_[k], p_.a.m + k};
    return count;
}

// The newest superbasic variable must move the way that pricing wanted, which turns the direction if need be.
bool QuadraticIterations::descends(Integer count)
{
    Integer newest = count - 1;
    while (newest >= 0 && moves_[newest].variable != newest_.variable) --newest;
    if (newest < 0) {
        if (newest_.variable != none) monitor_.newest_does_not_move(newest_.variable + 1);
    } else if ((moves_[newest].rate >= 0.0) != newest_.increases) {
        for (Integer i = 0; i < count; ++i) moves_[i].rate = -moves_[i].rate;
        for (Integer i = 0; i < p_.superbasics; ++i) direction_[i] = -direction_[i];
        directional_ = -directional_;
    }
    if (!(directional_ > 0.0)) return true;
    monitor_.does_not_descend(directional_);
    return false;
}

// ---- Changes of the sets ----

void QuadraticIterations::meet_bound(const StepLimit& limit)
{
    const Integer leaving = limit.blocking->variable, position = limit.blocking->position;
    note_.pivot = -limit.blocking->rate;
    p_.status[leaving] = stopped_at(leaving, limit.at_lower);
    if (position >= p_.a.m) {
        note_.left_superbasics = leaving + 1;
        return drop_superbasic(position - p_.a.m);
    }
    find_row(position);
    const Integer k = choose_superbasic(), entering = p_.listed[p_.a.m + k];
    note_.left_basis = leaving + 1;
    note_.left_superbasics = entering + 1;
    exchange_in_factor(k, 0.0);
    enter_basis(entering, position);
    drop_superbasic(k);
}

// row_ := how fast the basic variable at this position moves against each superbasic one.
void QuadraticIterations::find_row(Integer position)
{
    basis_.by_column.add(position, 1.0);
    SparseVector& y = basis_.by_row;
    basis_.solve_transposed(basis_.by_column, y);
    for (Integer k = 0; k < p_.superbasics; ++k) row_[k] = p_.a.times(p_.listed[p_.a.m + k], y.value);
    y.clear();
}

// Chooses a superbasic variable to take a place in the basis: of those with a large pivot, the one farthest from its
// bounds.
Integer QuadraticIterations::choose_superbasic()
{
    constexpr double large = 0.1;  // relative to the largest
    double largest = 0.0;
    for (Integer k = 0; k < p_.superbasics; ++k) largest = std::max(largest, std::fabs(row_[k]));
    if (!(largest >= rules_.smallest_pivot)) {
        monitor_.pivot_too_small(largest, p_.free_variables());
        return p_.superbasics - 1;
    }
    Integer best = p_.superbasics - 1;
    double farthest = -1.0;
    for (Integer k = 0; k < p_.superbasics; ++k) {
        const Integer j = p_.listed[p_.a.m + k];
        const double distance = std::min(std::fabs(p_.x[j] - p_.lower[j]), std::fabs(p_.upper[j] - p_.x[j]));
        if (std::fabs(row_[k]) < large * largest || distance < farthest) continue;
        farthest = distance;
        best = k;
    }
    return best;
}

// Superbasic variable k takes the place in the basis whose row find_row gave: the others now move with the leaving
// variable at rest. stays: 1 if that becomes superbasic, else 0.
void QuadraticIterations::exchange_in_factor(Integer k, double stays)
{
    if (!has_factor_) return;
    const double pivot = row_[k];
    for (Integer i = 0; i < p_.superbasics; ++i) row_[i] /= pivot;
    row_[k] += stays / pivot;
    factor_.subtract(k, row_);
    is_fresh_ = false;
}

void QuadraticIterations::enter_basis(Integer variable, Integer position)
{
    basis_.solve_column(variable, column_);
    column_.clear();
    p_.listed[position] = variable;
    p_.status[variable] = Status::basic;
    if (!basis_.replace(position)) demand(Demand::update);
}

void QuadraticIterations::drop_superbasic(Integer k)
{
    Integer* const superbasic = p_.listed + p_.a.m;
    std::copy(superbasic + k + 1, superbasic + p_.superbasics, superbasic + k);
    --p_.superbasics;
    if (has_factor_) factor_.remove(k);
}

// A slack belongs in the basis, where it costs nothing: it takes the place of the column that moves fastest with it.
Halt QuadraticIterations::exchange_slack()
{
    const Integer k = p_.superbasics - 1, slack = p_.listed[p_.a.m + k];
    if (needs_factors_) {
        p_.status[slack] = Status::between;
        drop_superbasic(k);
        return {};
    }
    basis_.solve_column(slack, column_);
    Integer position = none;
    double largest = 0.0;
    for (Integer e = 0; e < p_.a.m; ++e)
        if (p_.listed[e] < p_.a.n && std::fabs(column_.value[e]) > largest) {
            largest = std::fabs(column_.value[e]);
            position = e;
        }
    column_.clear();
    if (position == none) {
        monitor_.no_pivot_for_slack();
        return ProgramEnding::no_factors;
    }
    find_row(position);
    exchange_in_factor(k, 1.0);
    const Integer leaving = p_.listed[position];
    note_.exchanged = leaving + 1;
    enter_basis(slack, position);
    p_.listed[p_.a.m + k] = leaving;
    p_.status[leaving] = Status::superbasic;
    return {};
}

}  // namespace xel::optim::sparse
