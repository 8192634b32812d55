// Sequential quadratic programming with an augmented Lagrangian as merit function (P. E. Gill, W. Murray, M. A.
// Saunders and M. H. Wright, Some theoretical properties of an augmented Lagrangian merit function, 1986). Each
// iteration
//
//     find_step       minimises a quadratic model of the Lagrangian subject to the linearised constraints
//                     (subproblem.hpp),
//     assess          measures how near the end is,
//     search          looks for a lower merit function along the step (merit_function.hpp, line_search.hpp),
//     accept          goes there, and
//     renew_hessian   lets the change of the gradient improve the model (BFGS; model_hessian.hpp).
//
// Its verdicts, in the order in which they are tried. Before a search (judge_point):
//
//     runs_away            F is infinite, or the last step was as long as steps may be: no progress
//     is_converged         x is feasible, the gradient small, and so was the last step: optimal
//     has_negligible_step  the same, but it is the next step that changes nothing: not converged
//     seems_infeasible     the linearised constraints can't be met, time after time, without progress: infeasible
//     stays_flat           small steps go on, but promise nothing beyond rounding errors: not converged
//     max_iter             no more iterations are allowed: that
//
// After one that found no better point (recover):
//
//     is_at_optimum     as is_converged, but by the step that would have come next: not converged
//     wants_central     forward differences may mislead it: goes on with central ones, over new intervals
//     blames_model      so may the Hessian: goes on with the first guess, once at each value of F
//
// and where there is nothing left to mend (ending_without_progress):
//
//     max_iter          this was the last iteration allowed: that
//     is_near           only the steps are too long: not converged
//     was_flat_         what the model promised before it was blamed is lost in rounding errors: not converged
//     is_flat           so is what it promises now: not converged
//     !step_.feasible   the linearised constraints can't be met: infeasible
//     else              no progress
//
// Where that is optimal or not converged, x may still leave bounds that hide a fall of F (confirm). Then the run goes on.
//
// Gradients and steps are measured as smooth_program.hpp tells.
#pragma once

#include <limits>
#include <optional>

#include "optim/dense_nlp/derivative_check.hpp"
#include "optim/dense_nlp/line_search.hpp"
#include "optim/dense_nlp/model_hessian.hpp"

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
using MayEnd = std::optional<NonlinearEnding>;  // unset: the run goes on

inline MayEnd ending_of(DerivativeCheck::Outcome outcome)
{
    constexpr MayEnd endings[] = {std::nullopt, NonlinearEnding::wrong_derivatives, NonlinearEnding::stopped,
                                  NonlinearEnding::out_of_memory};
    return endings[static_cast<Integer>(outcome)];
}

// What happened in an iteration, in the order of their letters in the printout.
struct Events {
    bool update_skipped = false;  // M: the step told nothing about the Hessian
    bool infeasible = false;      // I: the linearised constraints can't be met
    bool central = false;         // C: differences are central ones, from now on
    bool step_limited = false;    // L
    bool reset = false;           // R: the model's Hessian was too ill-conditioned
};

// How near the end is.
struct Convergence {
    bool small_step, small_gradient, feasible;
    double gradient, free_gradient;  // lengths: in the null space of the working set, and of the free variables
    double violation;                // length of all violations, and of the ways to the bounds of the working set
};

class SequentialProgram {
public:
    struct Monitors {
        const Monitor& major;
        const Monitor& minor;  // of the subproblems
    };

    // r: the factor of the model's Hessian, behind the working set. The options are those in force. start: where each
    // variable began; the way back from a bound leads there.
    SequentialProgram(SmoothProgram& program, WorkingSet& set, HessianFactor& r, Subproblem& subproblem,
                      MeritFunction& merit, DerivativeCheck& check, const Xel_Optim_Options& options,
                      FirstHessian first, const Monitors& monitors, const double start[]);
    explicit operator bool() const { return memory_ && search_; }

    NonlinearEnding run();

    // r := the factor of the Hessian in the natural order of the variables, where that is wanted. False: no memory.
    [[nodiscard]] bool return_hessian();

    Integer iterations = 0, minor_iterations = 0;

private:
    void set_monitors(bool has_traces);
    MayEnd find_step();
    void begin_merit();
    void count_infeasible();
    bool search();
    void switch_to_central();
    bool can_switch() const { return !search_.has_derivatives && !differences_.is_central; }
    void assess();
    void measure_violations();
    double violation(std::ptrdiff_t j, bool& counts) const;
    bool has_small_gradient() const;
    void report();

    static constexpr double nearly_all = 0.99;  // rounding errors shorten the longest step
    MayEnd judge_point() const;
    bool may_hide_fall(std::ptrdiff_t j) const;
    MayEnd confirm(MayEnd ending);
    bool nearby_constraints_hold() const;
    MayEnd begin_here();
    MayEnd recover();
    bool is_near() const { return now_.small_gradient && now_.feasible; }
    bool runs_away() const { return !is_finite(program_.f) || last_length_ >= nearly_all * options_.inf_step; }
    bool is_converged() const { return is_near() && now_.small_step; }
    bool has_negligible_step() const;
    bool seems_infeasible() const;
    bool stays_flat() const;
    bool is_at_optimum() const { return is_near() && next_move_ <= tolerance_; }
    bool wants_central() const { return can_switch() && !is_near(); }
    bool blames_model() const;
    bool was_blamed_here() const;
    bool is_flat() const;
    NonlinearEnding ending_without_progress() const;

    void limit_search();
    double whole_trial() const { return std::min(step_limit_, 1.0); }
    MayEnd follow_step();
    bool accept();
    bool renew_derivatives();
    void enter_gradient();
    [[nodiscard]] bool guess_again();
    bool renew_hessian();
    void update_hessian();
    void find_change_of_gradient();
    void learn(double curvature);
    bool raise_curvature(double& curvature, double least);
    double damp(double curvature);

    SmoothProgram& program_;
    WorkingSet& set_;
    HessianFactor& r_;
    Subproblem& subproblem_;
    const Step& step_;
    MeritFunction& merit_;
    DerivativeCheck& check_;
    Differences& differences_;
    const Xel_Optim_Options& options_;
    const FirstHessian first_;
    const double* const start_;
    const bool returns_hessian_;
    const double tolerance_;  // for gradients and steps: half the digits of F
    LineSearch search_;
    const Monitors callers_monitors_;
    Monitor monitor_, minor_;  // as they are at this iteration

    Events events_{};
    Convergence now_{};
    MeritFunction::Value merit_start_{};
    double step_limit_ = 1.0;  // beyond that a step is a long one
    // The length of the last change of x; the same beside the size of x, and that of the step to come.
    double last_length_ = 0.0, last_move_ = std::numeric_limits<double>::infinity(), next_move_ = 0.0;
    double infeasible_in_row_ = 0.0;  // subproblems that have brought x no nearer to its constraints
    double nearest_ = std::numeric_limits<double>::infinity();  // by how much it violated them at the best of them
    Integer minor_of_step_ = 0;
    Integer flat_in_row_ = 0;  // points with a small step behind and a flat way ahead of them (is_flat)
    bool estimates_are_old_ = false;
    bool may_grow_;  // the model, as a whole: no step has told yet how much F curves
    double blamed_at_ = std::numeric_limits<double>::infinity();  // the value of F where it was guessed again,
    bool was_flat_ = false;                                       // and whether F seemed flat there

    bool is_guess_ = false;     // the model is one that took the place of another, and no step has followed
    double* blamed_ = nullptr;  // the factor of that other one, in the natural order
    double *gradient_start_ = nullptr, *y_ = nullptr;  // in the frame of the working set
    double* remaining_ = nullptr;                      // what the working set leaves of the gradient, by variables
    double* shift_ = nullptr;                          // of the multipliers, for the curvature
    const WorkArrays memory_;
};

}  // namespace xel::optim
