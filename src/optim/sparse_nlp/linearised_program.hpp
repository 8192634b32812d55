// The quadratic program that gives each step: a model of the Lagrangian subject to the linearised rows. Its variables are
// the changes of x and, for each nonlinear row, two elastic ones that take up what the row can't meet. Its last row holds the
// objective's gradient.
#pragma once

#include "optim/sparse_nlp/nonlinear_functions.hpp"
#include "optim/sparse_nlp/quasi_newton.hpp"
#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

class LinearisedProgram {
public:
    LinearisedProgram(const NonlinearProgram& program, QuasiNewton& hessian, const SolverRules& rules,
                      Monitor& monitor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // The first program begins with the caller's states, or it finds its own basis.
    void begin(const Integer callers_state[], bool warm);
    // The derivatives at x, and the activities of all rows there.
    void linearise(const FunctionValues& at, double sign, const double x[]);
    // The step from the last linearisation. With a shift, the nonlinear rows count as so much larger.
    SolverResult solve(const double x[], const double shift[] = nullptr);
    // The largest change of a variable in a step, relative to 1 + |x|; 0: any.
    void limit(double longest) { longest_ = longest; }

    // Row i of the whole matrix times a change of x.
    void multiply(const double dx[], double product[]) const;

    // Whether the last step needs elastic variables.
    bool stretches() const;

    double elastic_weight = 0.0;  // 0: the elastic variables stay at zero
    Integer most_iterations = 0;

    double *step, *multipliers;  // of the variables and rows: as the solver gives them
    Integer* state;
    double *activity, *gradient;  // of the rows at x; of the whole objective, for all variables
    double linear_objective = 0.0;

    // Of the caller's variables and rows.
    Integer place_of_row(Integer i) const { return columns_ + i; }
    double dual(Integer i) const { return multipliers[columns_ + i]; }
    double reduced_cost(Integer j) const;  // of a variable

private:
    void build();

    const NonlinearProgram& p_;
    QuasiNewton& hessian_;
    SolverRules rules_;
    Monitor& monitor_;
    const Integer columns_, rows_;
    double longest_ = 0.0;
    bool is_first_ = true, is_warm_ = false;
    double *value_, *lower_, *upper_;
    Integer *row_, *start_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
