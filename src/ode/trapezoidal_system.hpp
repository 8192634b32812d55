// The trapezoidal rule for a boundary-value problem on a given mesh, and Newton's method for its equations.
#pragma once

#include <cstddef>

#include "ode/adaptive_differences.hpp"
#include "ode/block_equations.hpp"
#include "ode/boundary_problem.hpp"

namespace xel::ode {

enum class BoundaryOutcome {
    solved,
    mesh_is_full,         // more points are needed than there is room for
    no_convergence,       // of Newton's method, or a singular matrix
    stalled,              // close to the solution, but rounding errors prevent more
    no_differences,       // of the functions: they aren't finite next to y
    no_dependence,        // on the parameter
    singular_conditions,  // one has no derivatives
    parameter_is_stuck,   // steps towards the problem have become negligible
    out_of_memory,
};

// Vectors with one element for each component stand behind one another, point by point.
struct MeshSolution {
    std::ptrdiff_t points;
    double *x, *y;
    double* slopes;      // f(x, y)
    double* correction;  // what the trapezoidal rule neglects in each interval, as far as it is known

    double length(std::ptrdiff_t k) const { return x[k + 1] - x[k]; }
};

class TrapezoidalSystem {
public:
    // residual, step, next_step and kept_y have a vector for each point; values has 3 n, jacobian 2 n^2 elements.
    struct Work {
        double *residual, *step, *next_step, *kept_y, *values, *jacobian;
        DifferenceIncrement* increments;  // of the components
    };
    TrapezoidalSystem(BoundaryProblem& problem, MeshSolution& solution, BlockEquations matrix, Work work)
        : problem_(problem), n_(problem.n), at_(solution), matrix_(matrix), work_(work)
    {
    }

    // Improves y until the norm of the residual is within the tolerance: solved, or stalled within 100 times that.
    BoundaryOutcome solve(double tolerance);
    // How many steps the last call of solve took.
    int steps() const { return steps_; }

    // The residual of the equations after the last step.
    const double* residual() const { return work_.residual; }
    // Solves the linearised equations of the last step. The rows of r are those of the intervals, then the conditions.
    void solve_linearised(double r[]) const { matrix_.solve(r); }
    // Turns each r of an interval into what it adds to the largest element of that solution.
    void apply_influence(double r[]) const;
    // Call this when the mesh or the parameter has changed.
    void forget_matrix() { has_matrix_ = false; }

private:
    double evaluate();  // the slopes and the residual, whose sum of squares it returns
    BoundaryOutcome linearise();
    bool linearise_slopes();
    BoundaryOutcome linearise_conditions();
    template <class Function>
    bool differences(double y[], const double at_y[], double jacobian[], Function f);
    void measure_components();
    double relative_squares(const double step[]) const;
    bool improve(double tolerance, double& squares);

    BoundaryProblem& problem_;
    const std::ptrdiff_t n_;
    MeshSolution& at_;
    BlockEquations matrix_;
    Work work_;
    bool has_matrix_ = false;
    int steps_ = 0;
};

}  // namespace xel::ode
