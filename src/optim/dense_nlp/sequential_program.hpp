// Sequential quadratic programming: each step minimises a quadratic model of the Lagrangian subject to the linearised
// constraints, a search along it looks at the merit function, and the change of the gradient improves the model.
#pragma once

#include "optim/dense_nlp/differences.hpp"
#include "optim/dense_nlp/line_search.hpp"
#include "optim/dense_nlp/sequential_report.hpp"

namespace xel::optim {

// How a run ended. Their order is that of the codes.
enum class NonlinearEnding : Integer {
    optimal = 0,
    not_converged = 1,         // optimal, as far as that can be told
    linear_infeasible = 2,     // no point satisfies the bounds and linear constraints
    nonlinear_infeasible = 3,  // none was found for the nonlinear constraints
    too_many_iterations = 4,
    no_progress = 6,  // where the conditions of optimality don't hold
    wrong_derivatives = 7,
    stopped,  // by the caller
    out_of_memory,
};

struct SequentialRules {
    Integer max_iter;
    double optim_tol, f_prec, linesearch_tol, step_limit, inf_step;
    bool has_derivatives;  // the caller supplies all of them
};

struct SequentialMonitors {
    const Monitor& major;
    const Monitor& minor;  // of the subproblems
};

class SequentialProgram {
public:
    // r: the factor of the model's Hessian, behind the working set.
    SequentialProgram(NonlinearProgram& program, WorkingSet& set, HessianFactor& r, Subproblem& subproblem,
                      MeritFunction& merit, Differences& differences, const SequentialRules& rules,
                      const SequentialMonitors& monitors);
    explicit operator bool() const { return memory_ && search_; }

    NonlinearEnding run();

    Integer iterations = 0, minor_iterations = 0;
    bool infeasible() const { return seems_infeasible_; }

private:
    void start_monitors();
    void start_traces();
    NonlinearEnding find_step();
    void switch_to_central();
    bool can_switch() const { return !rules_.has_derivatives && !differences_.is_central; }
    void assess();
    double violation(std::ptrdiff_t j, bool& counts) const;
    bool is_near() const { return now_.small_gradient && now_.feasible; }
    NonlinearEnding ending_without_progress() const;
    void report();

    void limit_search();
    bool accept();
    bool renew_derivatives();
    void enter_gradient();
    bool renew_hessian();
    void update_hessian();
    bool raise_curvature(double& curvature, double least);

    NonlinearProgram& at_;
    WorkingSet& set_;
    HessianFactor& r_;
    Subproblem& subproblem_;
    const Step& step_;
    MeritFunction& merit_;
    Differences& differences_;
    const SequentialRules& rules_;
    FunctionGroup* const groups_[2];
    const Surroundings surroundings_;
    LineSearch search_;
    const SequentialMonitors callers_monitors_;
    Monitor monitor_, minor_;  // as they are at this iteration

    Events events_{};
    Convergence now_{};
    MeritFunction::Value merit_start_{};
    double step_limit_ = 0.0;        // beyond that a step is a long one
    double last_move_ = 0.0;         // the length of the last change of x
    Integer infeasible_in_row_ = 0;  // subproblems
    Integer minor_of_step_ = 0;
    bool estimates_are_old_ = false, tiny_step_ = false, seems_infeasible_ = false;

    double *gradient_start_ = nullptr, *y_ = nullptr;  // in the frame of the working set
    double* shift_ = nullptr;                          // of the multipliers, for the curvature
    const WorkArrays memory_;
};

}  // namespace xel::optim
