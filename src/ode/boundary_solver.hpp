// Boundary-value problems by finite differences with deferred corrections, on a mesh that adapts itself (M. Lentini and
// V. Pereyra, An adaptive finite difference solver for nonlinear two-point boundary problems with mild boundary layers,
// 1977).
//
// Newton's method solves the equations of the trapezoidal rule (trapezoidal_system.hpp). What the rule neglects in each
// interval is then found from the slopes, put into the equations as a correction, and they are solved again: each term
// of it raises the order by 2. With a parameter, approach_problem() first follows the solution from an easy problem to
// this one; a way on which Newton's method fails too often is stuck (no_convergence), unless leap_to_problem() finds
// the solution past a turn. After each solution:
//
//     select_mesh            adds points where the next term is large, a few times in a row, and solves again; else
//     estimate_errors        finds the error by the Newton step that the next term would cause, for the verdicts of
//     assess                   trusted <= tolerance    the end: solved
//                              is_worth_a_term         takes the next term into the correction, and solves again
//                              lower_order_and_refine  gives up a term, or all, and begins a refinement by select_mesh
//
// Where there is hardly any room for points, begin_again() keeps some of them, once, and adds others by their influence
// on the solution. A refinement ends the run where Newton's method had stalled (stalled), or where the mesh is full
// again (mesh_is_full); so does a Newton iteration that fails (no_convergence).
//
// Where Newton's method ends the run before any mesh has shown the solution (may_need_other_start), the first mesh may
// have been too coarse. Then solve_boundary_problem() halves its intervals and runs again from the first approximation,
// as long as that takes no more than some hundred points. Or it was too fine: from a poor approximation, few points
// often lead to the solution where many don't. So all of this is done once more from 4 of them, and what that finds is
// the approximation for a run from the first mesh, which may show more.
#pragma once

#include "ode/boundary_problem.hpp"
#include "ode/trapezoidal_system.hpp"

namespace xel::ode {

// The mesh and the solution in the caller's arrays: component i at point j is y[i * capacity + j].
struct CallersMesh {
    Integer capacity;
    Integer& points;
    double *x, *y;
};

// Improves the solution until the estimated error of every component, errors[i], is within the tolerance everywhere. On
// failure the arrays hold the last mesh and its solution. A parameter_step above 0 asks for a way to the problem by its
// parameter, and returns the last step.
BoundaryOutcome solve_boundary_problem(BoundaryProblem& problem, const CallersMesh& mesh, double tolerance,
                                       double errors[], double& parameter_step);

}  // namespace xel::ode
