/*
 * Splits the variation of a balanced experiment into parts for blocks, terms and what is left. The
 * residuals start as deviations from the mean, and blocks and then terms take their cell means out
 * of them in turn, so each step sees only what the earlier ones left. This relies on equal cell
 * sizes and on main effects coming before interactions. The arithmetic runs on observations seen
 * through a gauge, and analyse_factorial() converts the results back to the units of y at the end.
 */
#include "stats/regression/factorial_design.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/designed_experiment.hpp"

namespace xel::stats {
namespace {

// The cell of the term to which each combination of levels belongs, counting combinations as an odometer does.
void find_cells(const FactorialDesign& design, const Term& term, Integer level[], Integer weight[], Integer cells[])
{
    const Integer m = design.factors;
    // Factors outside the term keep the weight 0, so their levels don't change the cell. With
    // levels 2, 3, 2 and a term of factors 0 and 2, the weights are 2, 0, 1, and the cells run 0,
    // 1, 0, 1, 0, 1, 2, 3, 2, 3, 2, 3.
    std::fill_n(weight, m, 0);
    for (Integer i = term.order - 1, product = 1; i >= 0; --i) {
        weight[term.chosen[i]] = product;
        product *= design.levels[term.chosen[i]];
    }
    std::fill_n(level, m, 0);
    Integer cell = 0;
    for (Integer k = 0; k < design.combinations; ++k) {
        cells[k] = cell;
        Integer f = m - 1;
        for (; f >= 0 && level[f] == design.levels[f] - 1; --f) {
            cell -= level[f] * weight[f];
            level[f] = 0;
        }
        // All factors have rolled over, so this was the last combination.
        if (f < 0) break;
        cell += weight[f];
        ++level[f];
    }
}

// Calls body(observation, its combination) for each observation.
template <class Body>
void for_each_observation(const FactorialDesign& design, Body body)
{
    const Integer replicates = design.replicates();
    std::ptrdiff_t i = 0;
    for (Integer b = 0; b < design.blocks; ++b)
        for (Integer k = 0; k < design.combinations; ++k)
            for (Integer r = 0; r < replicates; ++r) body(i++, k);
}

void set_row(double table[], std::ptrdiff_t row, double degrees, double squares)
{
    table[5 * row] = degrees;
    table[5 * row + 1] = squares;
}

// Takes the effects of the blocks from the residuals, and returns their sum of squares.
double take_blocks(const FactorialDesign& design, double mean, const FactorialAnalysis& a)
{
    const double squares =
        remove_block_means({1, design.blocks, design.plots(), false, 1.0, nullptr}, a.residuals, a.block_means + 1);
    // The residuals had already lost the overall mean, so the block means found from them are
    // deviations until it is added.
    for (std::ptrdiff_t b = 1; b <= design.blocks; ++b) a.block_means[b] += mean;
    return squares;
}

// Takes the effects of a term from the residuals, and returns their sum of squares. work is that of the analysis.
struct TermResults {
    double *effects, *means, *residuals;
};
double take_term(const FactorialDesign& design, const Term& term, const TermResults& found, Integer work[])
{
    // The first elements of work hold the term's chosen factors while for_each_term() runs, so the
    // scratch arrays must start behind them.
    Integer *const level = work + design.factors, *const weight = level + design.factors,
                   *const cells = weight + design.factors;
    find_cells(design, term, level, weight, cells);
    const auto& [effects, means, residuals] = found;
    std::fill_n(effects, term.cells, 0.0);
    std::fill_n(means, term.cells, 0.0);
    // effects sums the residuals, from which lower terms are gone, while means sums the
    // observations, so that the cell means still contain every effect.
    for_each_observation(design, [&](std::ptrdiff_t i, Integer k) {
        effects[cells[k]] += residuals[i];
        means[cells[k]] += design.value(i);
    });
    const double squares = average_cells(design.n / term.cells, term.cells, effects, means);
    for_each_observation(design, [&](std::ptrdiff_t i, Integer k) { residuals[i] -= effects[cells[k]]; });
    return squares;
}

// The results are as the design sees its observations.
FactorialOutcome analyse(const FactorialDesign& design, Integer lost, const FactorialAnalysis& a, Integer work[])
{
    const std::ptrdiff_t n = design.n;
    double mean = 0.0, total = 0.0, largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        mean += design.value(i);
        largest = std::max(largest, std::fabs(design.value(i)));
    }
    mean /= static_cast<double>(n);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        a.residuals[i] = design.value(i) - mean;
        total += a.residuals[i] * a.residuals[i];
    }
    a.block_means[0] = mean;
    // Equal observations are compared directly too, because a rounded mean can leave them tiny
    // deviations and a positive total. Only the residuals and the overall mean are set on this
    // return.
    if (!(total > 0.0) || std::all_of(design.y, design.y + n, [&](double y) { return y == design.y[0]; }))
        return FactorialOutcome::constant;
    // At least one degree goes to the mean, even when lost is 0. For 24 observations in 2 blocks
    // with levels 2 and 3 and their interaction, 23 are left at first, and 23 - 1 - 1 - 2 - 2 = 17
    // for the residual.
    double degrees_left = static_cast<double>(n) - std::max<Integer>(lost, 1);
    set_row(a.table, a.terms + 2, degrees_left, total);

    if (design.blocks > 1) {
        set_row(a.table, 0, design.blocks - 1, take_blocks(design, mean, a));
        degrees_left -= design.blocks - 1;
    }

    std::ptrdiff_t row = 0, first = 0;
    for_each_term(design, work, [&](const Term& term) {
        const double squares = take_term(design, term, {a.effects + first, a.means + first, a.residuals}, work);
        a.standard_errors[row] = error_of_difference(n / term.cells);
        first += term.cells;
        // mean_end accumulates the cells, as 2, 5, 11 for terms of 2, 3 and 6 cells. The increment
        // comes before set_row() because row 0 of the table belongs to the blocks.
        a.mean_end[row++] = static_cast<Integer>(first);
        set_row(a.table, row, static_cast<double>(term.degrees_of_freedom), squares);
        degrees_left -= static_cast<double>(term.degrees_of_freedom);
    });

    const double squares = residual_squares(n, a.residuals, largest);
    set_row(a.table, a.terms + 1, degrees_left, squares);
    // Without a positive residual there is nothing to compare the terms with. The standard errors
    // then remain bare factors without the deviation, which is why the caller leaves their unit
    // alone.
    if (!(degrees_left >= 1.0 && squares > 0.0)) return FactorialOutcome::no_residual;
    complete_table({a.table, 5}, a.terms + 1);
    const double deviation = std::sqrt(squares / degrees_left);
    for (std::ptrdiff_t t = 0; t < a.terms; ++t) a.standard_errors[t] *= deviation;
    return FactorialOutcome::complete;
}

}  // namespace

double average_cells(std::ptrdiff_t observations, std::ptrdiff_t cells, double effects[], double means[])
{
    const auto count = static_cast<double>(observations);
    double squares = 0.0;
    for (std::ptrdiff_t c = 0; c < cells; ++c) {
        // The sum squared over the count equals the count times the squared effect: sums of 6 and
        // -6 over 3 observations each give 12 + 12 = 24, and effects of 2 and -2.
        squares += effects[c] * effects[c] / count;
        effects[c] /= count;
        means[c] /= count;
    }
    return squares;
}

FactorialOutcome analyse_factorial(const FactorialDesign& design, Integer lost, const FactorialAnalysis& a,
                                   Integer work[])
{
    FactorialDesign seen = design;
    const Gauge gauge = seen.gauge = gauge_for(design.n, design.y);
    const FactorialOutcome outcome = analyse(seen, lost, a, work);
    if (gauge.unit == 1.0 && gauge.origin == 0.0) return outcome;
    // Means need the origin as well as the unit; effects, residuals and standard errors are
    // differences, in which the origin cancels, and take the unit alone.
    const auto see_again = [&](std::ptrdiff_t count, double means[]) {
        std::transform(means, means + count, means, [&](double mean) { return gauge.back(mean); });
    };
    const double unit = gauge.unit;
    scale(design.n, unit, a.residuals);
    if (outcome == FactorialOutcome::constant) {
        see_again(1, a.block_means);
        return outcome;
    }
    see_again(design.blocks > 1 ? design.blocks + 1 : 1, a.block_means);
    // The last entry of mean_end is the number of cells in all terms together, and so the length
    // of both means and effects.
    see_again(a.mean_end[a.terms - 1], a.means);
    scale(a.mean_end[a.terms - 1], unit, a.effects);
    // Sums of squares carry the unit twice. Multiplying one factor at a time avoids forming unit *
    // unit, which could overflow or vanish by itself.
    for (std::ptrdiff_t row = 0; row < a.terms + 3; ++row)
        for (const int squares : {1, 2}) a.table[5 * row + squares] = a.table[5 * row + squares] * unit * unit;
    if (outcome == FactorialOutcome::complete) scale(a.terms, unit, a.standard_errors);
    return outcome;
}

}  // namespace xel::stats
