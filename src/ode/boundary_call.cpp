/*
 * Runs the boundary-value solver on the caller's mesh and turns its outcome into a single report;
 * the mesh and values reached are written back even when it fails to converge.
 */
#include "ode/boundary_call.hpp"

#include "frame/workspace.hpp"

namespace xel::ode {

void solve_and_report(const Report& report, BoundaryProblem& problem, const BoundaryRange& range)
{
    const Workspace<double> errors(range.neq);
    if (!errors) return report.out_of_memory();
    // A step of 0 makes the solver skip approach_problem, so the parameter stays at 1.
    double no_parameter = 0.0;
    switch (solve_boundary_problem(problem, range.mesh(), range.tol, errors, no_parameter)) {
        case BoundaryOutcome::solved:
            return report.success();
        case BoundaryOutcome::mesh_is_full:
            return report.error(XE_CONV_MESH);
        case BoundaryOutcome::no_convergence:
            return report.error(XE_CONV_MESH_INIT);
        case BoundaryOutcome::stalled:
            return report.error(XE_CONV_ROUNDOFF);
        case BoundaryOutcome::out_of_memory:
            return report.out_of_memory();
        // Outcomes of following a parameter, such as parameter_is_stuck, would end here.
        default:
            return report.error(XE_INTERNAL_ERROR);
    }
}

}  // namespace xel::ode
