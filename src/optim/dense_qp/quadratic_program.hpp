// Linear programs, and quadratic ones that needn't be convex, whose Hessian is known by its products with vectors.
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
    // The set is followed by gq, the gradient, as vectors[0], and by cq = Q'c as vectors[1], NULL without a linear term.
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
    const double* cq() const { return set.vectors[1]; }
};

// Each iteration takes a step, or changes the working set where the gradient is small in the space of the steps. The end,
// in the order in which it is looked for:
//     no constraint may leave       infeasible while there are violations, else a minimum; x is put back on the set first
//     too many iterations
//     small gradient, no curvature  a dead point
//     no constraint ends the step   infeasible while there are violations; a dead point where the objective is flat that
//                                   way, else unbounded
// Where a step would raise the objective, it starts again from there, some times.
//
// Solves it with the options in force, and reports each iteration. Xel_EndStateNotSet: there was no memory, or the run
// was stopped.
Xel_EndState solve(QuadraticProgram& program, const Xel_Optim_Options& options, const Monitor& monitor);

}  // namespace xel::optim
