// How the iterations of both solvers, quadratic_program.hpp and least_squares_program.hpp, change their working set.
#pragma once

#include "frame/report.hpp"
#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/multipliers.hpp"
#include "optim/dense_qp/ratio_test.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// What reports tell about it. Constraints are numbered from 1; 0: none.
struct SetChange {
    Integer jadd = 0;
    Integer jdel = 0;         // negative for a column of Z, which counts as an artificial constraint
    Integer isdel = 0;        // the state that jdel had,
    double multiplier = 0.0;  // and its multiplier

    // The numbers and letters that the tables show: artificial constraints have one number, and each state has a
    // letter.
    Integer shown_jdel(const WorkingSet& set) const { return jdel < 0 ? set.nz() - set.nrz + 1 : jdel; }
    const char* letter_of_jdel() const;
    const char* letter_of_jadd(const Integer state[]) const;
};

// The constraint that ends a step joins the set, if it doesn't depend on it. A warning tells where the set has become
// ill-conditioned.
WorkingSet::Addition add_met(const NearestConstraint& met, const LinearConstraints& constraints, WorkingSet& set,
                             SetChange& change, const Report& warnings);

// Takes out the candidate, of which there is one: a column of Z, a constraint, or else a violable one, which joins the
// numinf violations before the next step makes it so. Steps then have one more column of Z to go along. rlam: the
// multipliers of the set. False: no memory, and nothing changed.
[[nodiscard]] bool take_out(const Candidates& candidates, const double rlam[], Integer& numinf, WorkingSet& set,
                            SetChange& change);

}  // namespace xel::optim
