#include "optim/dense_qp/set_changes.hpp"

#include <cmath>

#include "optim/dense_qp/tolerances.hpp"

namespace xel::optim {
namespace {

// The limit on T's condition: from here on multipliers and steps have hardly a digit left.
constexpr double ill_conditioned = 1.0 / eps_09;

// The letters of constraints by their state, with that of an artificial constraint behind them. One table shows both
// characters, the other one the first.
constexpr const char* letters[] = {"  ", "L ", "U ", "E ", "F ", "A "};
constexpr Integer artificial = 5;

Integer state_at(const LinearConstraints& constraints, const NearestConstraint& met)
{
    const std::ptrdiff_t j = met.constraint;
    return constraints.bl[j] == constraints.bu[j] ? state::equality : met.at_lower ? state::lower : state::upper;
}

// Whether rounding errors are all that a row adds to those before it, beside its own length. T's condition also tells
// how far the units of the rows differ, which costs no digits.
bool has_dependent_row(const LinearConstraints& constraints, const WorkingSet& set)
{
    const Strided<const double> diagonal = set.diagonal_of_t();
    for (std::ptrdiff_t k = 0; k < set.nactiv; ++k)
        if (!(std::fabs(diagonal[k]) > cancelled * constraints.length(set.member(k)))) return true;
    return false;
}

}  // namespace

const char* SetChange::letter_of_jdel() const
{
    return letters[jdel < 0 ? artificial : jdel > 0 ? isdel : state::free];
}

const char* SetChange::letter_of_jadd(const Integer state[]) const
{
    return letters[jadd > 0 ? state[jadd - 1] : state::free];
}

WorkingSet::Addition add_met(const NearestConstraint& met, const LinearConstraints& constraints, WorkingSet& set,
                             SetChange& change, const Report& warnings)
{
    const std::ptrdiff_t j = met.constraint;
    const WorkingSet::Addition addition = j < set.n ? set.fix_variable(j) : set.add_constraint(j - set.n, out_of_range);
    if (addition.outcome != WorkingSet::Outcome::done) return addition;

    set.state[j] = state_at(constraints, met);
    change.jadd = static_cast<Integer>(j + 1);
    if (set.nactiv > 0 && addition.condition >= ill_conditioned && has_dependent_row(constraints, set))
        warnings.errnum(change.jadd).warning<XW_OVERFLOW_WARN>(change.jadd);
    return addition;
}

bool take_out(const Candidates& candidates, const double rlam[], Integer& numinf, WorkingSet& set, SetChange& change)
{
    if (candidates.column >= 0) {
        change.jdel = -static_cast<Integer>(candidates.column + 1);
        change.multiplier = set.vectors[0][candidates.column];
        set.extend_reduced_space(candidates.column);
        return true;
    }
    const bool violates = candidates.none();
    const std::ptrdiff_t j = violates ? candidates.violable : candidates.constraint;
    const std::ptrdiff_t place = violates ? candidates.violable_place : candidates.place;
    change.jdel = static_cast<Integer>(j + 1);
    change.isdel = set.state[j];
    change.multiplier = rlam[place];
    if (!set.remove(place)) return false;
    set.state[j] = state::free;
    if (violates) {
        set.state[j] = change.multiplier > 0.0 ? state::below : state::above;
        ++numinf;
    }
    set.extend_reduced_space();
    return true;
}

}  // namespace xel::optim
