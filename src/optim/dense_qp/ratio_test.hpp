// How far a point can move before a constraint is in the way.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/trace.hpp"

namespace xel::optim {

// From x along p. ax and ap are their products with A.
struct Move {
    const double *x, *ax, *p, *ap;
    double pnorm;
};

struct NearestConstraint {
    double step;                // to the bound itself; negative where x is slightly outside of it
    double longest;             // the step that tolerances allow
    std::ptrdiff_t constraint;  // from 0 on; -1: there is none
    bool at_lower;              // the bound reached
};

// A ratio test in two passes: among the constraints that are reached before any tolerance is used up, the one that p
// meets most squarely, which keeps the working set well conditioned. States below 0 are of violated constraints; while
// some are, the step may end where one of these becomes satisfied: the first one, or the last. No step is longer than
// the limit.
NearestConstraint find_nearest(const LinearConstraints& constraints, const Integer state[], const Move& move,
                               double limit, bool infeasible, bool first_violated);

// The same where tolerances grow (growing_tolerances.hpp): the step is never shorter than one that changes the
// constraint's value by progress, in the constraint's measure. It goes to the last violated constraint that p meets
// squarely enough.
NearestConstraint find_nearest_ahead(const LinearConstraints& constraints, const Integer state[], const Move& move,
                                     double limit, bool infeasible, bool first_violated, double progress,
                                     const Trace& trace);

}  // namespace xel::optim
