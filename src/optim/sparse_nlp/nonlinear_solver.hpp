// Solves a sparse nonlinear program: from the caller's arrays to his results.
#pragma once

#include "optim/sparse_nlp/derivative_verification.hpp"
#include "optim/sparse_nlp/linear_start.hpp"
#include "optim/sparse_nlp/sequential_solver.hpp"

namespace xel::optim::sparse {

struct NonlinearRules {
    StartRules start;
    SolverRules subproblems;
    SequentialRules major;
    VerificationRules verification;
    Integer most_changes = 20;     // that the model of the Hessian remembers; 0: a full matrix
    bool only_feasible = false;    // the objective doesn't count
    bool feasible_at_end = false;  // rather than optimal, where no feasible optimum is found
    bool warm = false;
    bool scales_all = false;  // not only what is linear
};

struct NonlinearResult {
    Outcome outcome = Outcome::no_memory;
    ExceededLimit exceeded = ExceededLimit::major;
    bool linear_feasible = false, feasible = false, only_feasible = false;
    Integer majors = 0, iterations = 0, superbasics = 0, infeasible = 0;
    double infeasibility = 0.0, objective = 0.0, linear_objective = 0.0;
    double optimality = 0.0, penalty = 0.0, elastic_weight = 0.0;
};

// Of n + m elements, but for the whole objective's gradient.
struct NonlinearSolution {
    double* x;
    Integer* state;
    double *multipliers, *gradient;
};

class NonlinearMonitor : public MajorMonitor, public StartMonitor {
public:
    virtual void slacks_chosen() {}  // as the first basis
    virtual void begins_again() {}   // from the same point with shorter steps
    virtual void pass_ended(bool /*only_feasible*/, Integer /*majors*/, Integer /*iterations*/) {}

protected:
    ~NonlinearMonitor() = default;
};

// The arrays hold where to start, and return the solution.
NonlinearResult solve(const NonlinearProgram& program, const NonlinearRules& rules, NonlinearFunctions& functions,
                      const NonlinearSolution& arrays, Monitor& minor, NonlinearMonitor& major,
                      const LinePrinter& verification);

}  // namespace xel::optim::sparse
