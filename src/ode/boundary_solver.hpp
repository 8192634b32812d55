// Solves boundary-value problems by finite differences with deferred corrections on a mesh that adapts itself.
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
