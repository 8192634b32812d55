/*
 * Turns a linear program with two sets of bounds into a larger one with fixed bounds, whose
 * objective is the sum of all excesses, and solves that by the simplex method. The larger program
 * is measured and given memory first, then filled from the caller's point, solved, and folded back
 * into the caller's arrays, in that order. Its columns are the given variables and then the
 * excesses; the slacks of the given rows follow, and that of the cost row is last. Excess columns
 * have no index of their own: measuring, filling and folding back all count them in the same order
 * of visits.
 */
#include "optim/sparse_nlp/elastic_bounds.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/workspace.hpp"

namespace xel::optim::sparse {
namespace {

constexpr Integer basic = 3;

// What an elastic variable has above its upper or below its lower bound is a variable of its own, an excess, with a
// cost in a row that follows the others.
class ElasticProgram {
public:
    // Members are initialised in the order of their declaration: measure() reads the program and
    // the outermost bounds, and the lengths of the arrays follow from size_.
    ElasticProgram(const GivenProgram& program, const double outermost_lower[], const double outermost_upper[],
                   double infinity)
        : p_(program),
          outermost_lower_(outermost_lower),
          outermost_upper_(outermost_upper),
          infinity_(infinity),
          size_(measure()),
          n_(size_.columns),
          m_(program.m + 1),
          all_(n_ + m_),
          memory_(array(value_, size_.elements), array(row_, size_.elements), array(start_, std::ptrdiff_t{n_} + 1),
                  array(lower_, all_), array(upper_, all_), array(x_, all_), array(multipliers_, all_),
                  array(state_, all_), array(original_, all_))
    {
    }
    explicit operator bool() const { return size_.columns > 0 && memory_; }

    void begin(const double x[], const Integer state[]);
    SolverResult solve(const SolverRules& rules, SimplexMonitor& monitor);
    void finish(double x[], Integer state[], double multipliers[]) const;

private:
    struct Size {  // 0: too large
        Integer columns, elements;
    };
    Size measure() const;
    // visit(variable, whether above its upper bound)
    template <class Visit>
    void each_excess(Visit&& visit) const
    {
        // A variable with room on both sides gets two columns, the upper one first: bounds 1 and 2
        // within 0 and 5 give two, equal bounds none.
        for (Integer j = 0; j < p_.n + p_.m; ++j) {
            if (outermost_upper_[j] > p_.bu[j]) visit(j, true);
            if (outermost_lower_[j] < p_.bl[j]) visit(j, false);
        }
    }
    Integer add_column(Integer j, double sign, Integer end);
    // Slacks move up by the number of excesses: with 3 variables and 2 excesses n_ is 5, so the
    // first row, j = 3, is at 5.
    Integer place(Integer j) const { return j < p_.n ? j : n_ + j - p_.n; }  // of a given variable or row
    double outermost(Integer j, bool above) const { return above ? outermost_upper_[j] : outermost_lower_[j]; }

    const GivenProgram& p_;
    const double *const outermost_lower_, *const outermost_upper_;
    const double infinity_;
    const Size size_;
    const Integer n_, m_, all_;
    double* value_;
    Integer *row_, *start_;
    double *lower_, *upper_, *x_, *multipliers_;
    Integer *state_, *original_;  // original_: the number of the given variable, from 1
    const WorkArrays memory_;
};

ElasticProgram::Size ElasticProgram::measure() const
{
    // The sums are in 64 bits, so that a program too large for Integer is noticed before its sizes
    // are narrowed.
    std::int64_t elements = p_.ka[p_.n], columns = p_.n;
    each_excess([&](Integer j, bool) {
        // One element is the cost; the others copy the variable's column, or the single element of
        // a slack.
        elements += 1 + (j < p_.n ? p_.ka[j + 1] - p_.ka[j] : 1);
        ++columns;
    });
    if (elements + columns + p_.m >= INT32_MAX) return {0, 0};
    return {static_cast<Integer>(columns), static_cast<Integer>(elements)};
}

// Adds the column of an excess: the elements of its variable, which may be the slack of a row, and the cost. Returns
// the place of the next column.
Integer ElasticProgram::add_column(Integer j, double sign, Integer end)
{
    const auto add = [&](Integer i, double element) {
        row_[end] = i;
        value_[end++] = element;
    };
    // A row reads Ax - s = 0, so a slack's own element is -1 and its excess has the opposite of
    // sign. Row numbers count from 1, whereas column starts count from 0.
    if (j >= p_.n) add(j - p_.n + 1, -sign);
    else
        for (Integer k = p_.ka[j]; k < p_.ka[j + 1]; ++k) add(p_.ha[k], sign * p_.a[k]);
    add(m_, 1.0);
    return end;
}

void ElasticProgram::begin(const double x[], const Integer state[])
{
    std::copy_n(p_.a, p_.ka[p_.n], value_);
    std::copy_n(p_.ha, p_.ka[p_.n], row_);
    std::copy_n(p_.ka, p_.n + 1, start_);
    std::fill_n(multipliers_, all_, 0.0);
    const auto set = [&](Integer to, double lower, double upper, double value, Integer its_state, Integer number) {
        lower_[to] = lower;
        upper_[to] = upper;
        x_[to] = value;
        state_[to] = its_state;
        original_[to] = number;
    };
    for (Integer j = 0; j < p_.n + p_.m; ++j) set(place(j), p_.bl[j], p_.bu[j], x[j], state[j], j + 1);
    Integer column = p_.n;
    double sum = 0.0;
    each_excess([&](Integer j, bool above) {
        const double sign = above ? 1.0 : -1.0, bound = above ? p_.bu[j] : p_.bl[j];
        // With an upper bound of 2, x = 5 and an outermost bound of 6, beyond is 3 and the excess
        // may range from 0 to 4. A point within the bound gives 0.
        const double beyond = std::max(sign * (x[j] - bound), 0.0), farthest = outermost(j, above);
        set(column, 0.0, std::fabs(farthest) < infinity_ ? std::fabs(farthest - bound) : infinity_, beyond, 0, j + 1);
        // Each column starts where the last one ended; the first start is the end of the given
        // matrix, copied above.
        start_[column + 1] = add_column(j, sign, start_[column]);
        if (beyond > 0.0) {  // the excess takes the place of the variable
            // The two columns differ only in sign and cost, so handing over the state keeps the
            // number of basic variables, and the rows still hold at the same point.
            state_[column] = state[j];
            state_[place(j)] = 0;
            x_[place(j)] = bound;
            sum += beyond;
        }
        ++column;
    });
    set(all_ - 1, -infinity_, infinity_, sum, basic, 0);
}

SolverResult ElasticProgram::solve(const SolverRules& rules, SimplexMonitor& monitor)
{
    // original_ lets the monitor name an excess by its variable. It is withdrawn after the
    // solution because the array goes with this object.
    monitor.variables_renumbered(original_);
    const SolverResult result = sparse::solve({n_, m_, value_, row_, start_, lower_, upper_, m_, nullptr}, rules, x_,
                                              state_, multipliers_, monitor);
    monitor.variables_renumbered(nullptr);
    return result;
}

void ElasticProgram::finish(double x[], Integer state[], double multipliers[]) const
{
    for (Integer j = 0; j < p_.n + p_.m; ++j) {
        x[j] = x_[place(j)];
        state[j] = state_[place(j)];
        multipliers[j] = multipliers_[place(j)];
    }
    Integer column = p_.n;
    each_excess([&](Integer j, bool above) {
        const double beyond = x_[column];
        // x[j] is still at the bound that was passed. An excess at its own limit takes the
        // outermost bound itself, as adding the difference back could miss it by rounding.
        if (beyond > 0.0) x[j] = beyond == upper_[column] ? outermost(j, above) : x[j] + (above ? beyond : -beyond);
        // The given program has no column for the excess, so its variable stands in the basis
        // instead.
        if (state_[column] == basic) state[j] = basic;
        ++column;
    });
}

}  // namespace

SolverResult minimise_excess(const GivenProgram& program, const double outermost_lower[],
                             const double outermost_upper[], const SolverRules& rules, double x[], Integer state[],
                             double multipliers[], SimplexMonitor& monitor)
{
    ElasticProgram elastic(program, outermost_lower, outermost_upper, rules.infinity);
    // Sizes that don't fit in Integer end here too, in the same way as a failed allocation.
    if (!elastic) return {ProgramEnding::no_memory};
    elastic.begin(x, state);
    const SolverResult result = elastic.solve(rules, monitor);
    // Without memory the caller's x, state and multipliers stay as they were; after other endings
    // they receive the last point, even if it isn't optimal.
    if (result.ending != ProgramEnding::no_memory) elastic.finish(x, state, multipliers);
    return result;
}

}  // namespace xel::optim::sparse
