// Convex programs whose Hessian is known by its triangular factor: the engine of constrained linear least squares, and
// of the quadratic programs that nonlinear programming solves at each of its steps. An active-set method that works on
// the factor itself (J. Stoer, On the numerical solution of constrained least-squares problems, SIAM J. Numer. Anal. 8,
// 1971). It minimises the sum of the violations until there are none, then the objective. Each iteration
//
//     measure   tells what counts as zero in the gradient and the multipliers, and either
//     step      goes on along the working set until a constraint is in the way, which joins it (ratio_test.hpp), or
//     release   takes a constraint out of the set, where x is stationary on it.
//
// Its verdicts, in the order in which they are tried:
//
//     is_stationary  the gradient along the set is rounding errors, or two steps couldn't lower it. Else, on a step:
//       limit_         too many iterations
//       has_no_slope   nothing but rounding errors leads that way, and the objective is flat: a weak minimum
//       is_endless     no constraint ends the step: infeasible while there are violations; a weak minimum where the
//                      objective is flat that way, else unbounded
//       idle_steps_    too many steps have left x where it is: cycling
//       is_off_set     x has to be put back onto its set, and that can't be done: infeasible
//     may_release    no multiplier has the wrong sign: infeasible while there are violations, else a minimum
//
// Such an end counts when x hasn't left its set meanwhile (has_strayed); else it is put back and goes on from there.
#pragma once

#include "optim/dense_qp/linear_constraints.hpp"
#include "optim/dense_qp/monitor.hpp"
#include "optim/dense_qp/placement.hpp"
#include "optim/dense_qp/working_set.hpp"

namespace xel::optim {

// minimise c'x + (||res0 - R Q'x||^2 + ssq1^2) / 2 subject to the constraints
//
// The owner supplies the arrays, of n elements unless told otherwise, and prepares the working set (starting_set.hpp)
// and a point on it (place).
struct LeastSquaresProgram {
    // ---- The problem ----

    // As the reports show it: "LP", "QP", "LS", ... One that begins with "FP" has no objective: a feasible point ends
    // it.
    const char* name;
    LinearConstraints constraints;
    // The frame of Q. The set is followed by gq, the gradient, as vectors[0]; by cq = Q'c as vectors[1], NULL without a
    // linear term; and by the factor R, of no rows if there is none, whose residuals are res = res0 - R Q'x and res0.
    WorkingSet& set;
    double ssq1 = 0.0;    // the length of the residual's part that R doesn't reach
    const double* wtinf;  // the weight of each violation, while there are any

    // ---- The point ----

    double *x, *ax;
    double xnorm = 0.0, objlin = 0.0;  // objlin = c'x

    // ---- Results ----

    double objf = 0.0;  // the objective without its linear term
    Integer numinf = 0;
    double suminf = 0.0;  // of the weighted violations
    Integer iterations = 0;
    double* lambda;  // the multipliers of all constraints

    // ---- Working space; ap has nclin elements ----

    double* rlam;  // the multipliers of the set: those of kactiv, then those of the fixed variables in the order of kx
    double *p, *ap, *hz, *work;

    bool seeks_feasible_point() const { return name[0] == 'F' && name[1] == 'P'; }
    // What is minimised: the objective, or the violations while there are any.
    double value() const { return numinf > 0 ? suminf : objf + objlin; }

    double* gq() const { return set.vectors[0]; }
    const double* cq() const { return set.vectors[1]; }
    double* res() const { return set.hessian->residuals[0]; }
    const double* res0() const { return set.hessian->residuals[1]; }
    const HessianFactor& r() const { return *set.hessian; }
    Integer nrank() const { return static_cast<Integer>(set.hessian->rows); }
};

struct IterationRules {
    Integer fmax_iter, max_iter;  // the most iterations until a point is feasible, and from there on
    double inf_step, rank_tol;
    Integer never_violated = 0;  // the first constraints: others may get violated when that makes up for itself
};

// The ways in which a run can end; their order is that of the codes.
enum class Ending : Integer {
    optimal,
    weak_minimum,  // there may be others
    unbounded,
    infeasible,
    too_many_iterations,
    cycling,  // the working set changes again and again, x doesn't
    out_of_memory
};
Xel_EndState end_state(Ending ending, bool seeks_feasible_point);

// Puts x on the working set (place_on_set) and computes anew what depends on it.
Placement place(LeastSquaresProgram& program);

// Reports each iteration and the solution.
Ending solve(LeastSquaresProgram& program, const IterationRules& rules, const Monitor& monitor);

}  // namespace xel::optim
