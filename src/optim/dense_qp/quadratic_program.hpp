// Linear programs, and quadratic ones that needn't be convex, whose Hessian is known by its products with vectors: the
// active-set method of P. E. Gill, W. Murray, M. A. Saunders and M. H. Wright, Inertia-controlling methods for general
// quadratic programming, SIAM Review 33, 1991. It minimises the sum of the violations until there are none, then the
// objective. Each iteration
//
//     measure   tells what counts as zero in the gradient and the multipliers, and either
//     release   takes a constraint out of the working set, where x is stationary on it, or
//     step      goes on along the set until a constraint is in the way, which joins it (ratio_test.hpp).
//
// Its verdicts, in the order in which they are tried:
//
//     is_finite              the objective and its gradient, or else it is unbounded
//     is_feasible            no violations are left: a feasible point, or from now on the objective counts
//     has_no_curvature       a full step led far away, and what seemed to be curvature are rounding errors: unbounded
//     is_stationary          the gradient along the set is rounding errors, or two full steps couldn't lower it:
//       may_release            no multiplier has the wrong sign: infeasible while there are violations, else a minimum
//       has_room               none for a larger reduced Hessian
//     limit_                 too many iterations
//     is_dead_point          no slope along the set, and no curvature
//     would_raise_objective  what seemed to lead down doesn't: starts again from here. After ten times it is lost:
//                            infeasible where tolerances alone had made x feasible, else a dead point
//     end_without_limit      no constraint ends the step, or only one to which rounding errors lead: infeasible while
//                            there are violations; a dead point where the objective is flat that way, else unbounded
//
// The end counts when x, put back onto its set, is feasible or still violates the same constraints (settle); else it
// goes on from there, up to ten times.
#pragma once

#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "optim/dense_qp/reduced_hessian.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// minimise c'x + x'Hx / 2 subject to the constraints
//
// The owner supplies the arrays, of n elements unless told otherwise, and prepares the working set (starting_set.hpp).
struct QuadraticProgram {
    // ---- The problem ----

    const char* name;  // as reports show it: "FP" (any feasible point will do), "LP" or "QP"
    LinearConstraints constraints;
    double* tolerances;       // those of the constraints, which change
    const double* c;          // NULL: no linear term
    ReducedHessian* hessian;  // NULL without one
    // The set is followed by gq, the gradient, as vectors[0].
    WorkingSet& set;

    // ---- The point ----

    double *x, *ax;

    // ---- Results ----

    double value = 0.0;  // the objective, or the sum of the violations while there are any
    Integer numinf = 0, iterations = 0;
    double* rlam;          // the multipliers of the set (multipliers.hpp)
    bool stopped = false;  // the Hessian's function asked for an end

    // ---- Working space; ap has nclin elements, ones n + nclin ----

    double *p, *ap, *hx, *work;
    const double* ones;  // that's what they hold

    bool is(const char* other) const { return name[0] == other[0]; }
    double* gq() const { return set.vectors[0]; }
};

// Solves it with the options in force, and reports each iteration. Xel_EndStateNotSet: there was no memory, or the run
// was stopped.
Xel_EndState solve(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor);

}  // namespace xel::optim
