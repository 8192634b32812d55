// How far a point can move before a constraint is in the way: the ratio test in two passes of P. M. J. Harris, Pivot
// selection methods of the Devex LP code, Math. Program. 5, 1973. Of the constraints outside of the working set
//
//     for_each_encounter  leaves out those that p is parallel to, as far as rounding errors tell,
//     relaxed_steps       finds the longest step within the tolerances of the others, and
//     find_blocking       the constraint that p meets most squarely among those within it, which keeps the working set
//                         well conditioned.
//
// One that is made up of rows in the working set may seem to change by their rounding errors (only_seems_to_change). If
// it is found, it counts as parallel, and the search is repeated.
//
// While constraints are violated, the step may as well end where one of them becomes satisfied, the first or the last
// one. The two functions differ in when it does: see there.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/trace.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// A move from x along p. ax and ap are their products with A. A change that turns out to be none becomes 0 there.
struct Move {
    const double *x, *ax;
    double *p, *ap;
    double pnorm;
    double* work;  // n elements
};

struct NearestConstraint {
    double step;                // to the bound itself; negative where x is slightly outside of it
    double longest;             // the step that tolerances allow
    std::ptrdiff_t constraint;  // from 0 on; -1: there is none
    bool at_lower;              // the bound reached
};

// first_violated: whether the first violated constraint counts, or else the last one that p meets squarely enough. The
// step ends there if it is shorter than to the blocking one. It also does at the last one if p meets it as squarely as
// the blocking one, whose tolerance allows for it. No step is longer than the limit.
NearestConstraint find_nearest(const LinearConstraints& constraints, const WorkingSet& set, const Move& move,
                               double limit, bool infeasible, bool first_violated);

// Finds the nearest constraint where tolerances grow (growing_tolerances.hpp): the step is never shorter than one that
// changes the constraint's value by progress, in the constraint's measure. It ends at a violated constraint whenever
// the tolerances allow it.
NearestConstraint find_nearest_ahead(const LinearConstraints& constraints, const WorkingSet& set, const Move& move,
                                     double limit, bool infeasible, bool first_violated, double progress,
                                     const Trace& trace);

}  // namespace xel::optim
