// Simplex iterations: from basis to basis they take a sparse program to a feasible point, or a linear one to its optimum.
#pragma once

#include "optim/sparse_qp/basis.hpp"
#include "optim/sparse_qp/pricing.hpp"
#include "optim/sparse_qp/ratio_test.hpp"

namespace xel::optim::sparse {

struct IterationRules {
    double feasibility = 1e-6, optimality = 1e-6, smallest_pivot = 2e-11, longest_step = 1e20;
    Integer sections = 10;  // of partial pricing
    Integer check_every = 60, factorise_every = 100, reset_every = 10000;
    Integer most_iterations = 0;
    double worst_condition = 1e13;       // of the reduced Hessian
    Integer most_factored = 2147483647;  // superbasic variables; with more, conjugate gradients take its factor's place
};

class Iterations {
public:
    Iterations(Program& program, Basis& basis, const IterationRules& rules, Monitor& monitor);
    bool has_memory() const { return static_cast<bool>(arrays_); }

    // There must be no superbasic variables.
    Ending run(Aim aim);

    Integer iterations = 0, degenerate = 0;
    Integer infeasible = 0;
    double infeasibility = 0.0;  // their sum
    double dual_norm = 1.0;
    double *duals, *reduced_costs;  // of the rows, and of all variables

protected:
    // What the loops share. An Ending other than optimal ends them.
    void begin(Aim aim);
    Ending refresh(bool choose);
    bool count_infeasibilities();  // true: there are none any more
    void compute_duals();
    void solve_duals();  // from the basic part of gradient_
    void tell(bool just_feasible, double value);
    bool goes_on_at_optimum(const Price& price, double gradient_norm);
    void demand(Demand reason);
    void after_step();
    bool is_feasible() const { return infeasible == 0; }

    // The moves of the basic variables when rhs changes by the column in change, per unit.
    Integer list_moves(const SparseVector& change, double factor);
    void take_step(Integer count, const StepLimit& limit) const;

    Program& p_;
    Basis& basis_;
    const IterationRules& rules_;
    Monitor& monitor_;
    Pricing pricing_;
    WorkingTolerance tolerance_;

    Aim aim_ = Aim::linear;
    bool needs_factors_ = true, needs_basics_ = false;
    Demand demand_ = Demand::start;
    bool was_feasible_ = false;  // in this run
    IterationNote note_{};

    SparseVector column_;
    double* gradient_;  // of the basic and superbasic variables
    Move* moves_;

private:
    Ending simplex_step(const Price& price, bool& new_duals);

    WorkArrays arrays_;
};

}  // namespace xel::optim::sparse
