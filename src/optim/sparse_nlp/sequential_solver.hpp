// Sequential quadratic programming for sparse problems: each major iteration solves a quadratic program for a step, and
// searches along it for a point where the merit function is lower.
#pragma once

#include <optional>

#include "optim/sparse_nlp/lagrangian_curvature.hpp"
#include "optim/sparse_nlp/merit_search.hpp"

namespace xel::optim::sparse {

enum class ExceededLimit { major, minor, all };
Outcome outcome_of(ProgramEnding ending);

struct MajorRules {
    SearchRules search;
    Integer most_majors, most_minors, most_iterations;  // minors: of one quadratic program, once it is feasible
    double optimality, elastic_weight, violation_limit;
    double central_interval;  // of differences
};

// Why a run ends. At each point, once its quadratic program is solved, judge asks in this order:
//     forward differences can't tell the slope from 0       they become central for good, and the point is judged again
//     most_majors steps were taken                          unbounded if the objective falls without end, else
//                                                           too_many_iterations
//     the conditions hold, within the rows or beside them   optimal, infeasible; beside them only once the price of
//                                                           violations can't rise, with which the program is solved
//                                                           again
//     max_sb has cut the last 20 programs                   superbasic_limit
//     beside the rows, the last 30 steps led astray         no_progress; but the search for any feasible point goes on
//     all iterations are used up                            as with most_majors
//
// A program that was left early in a hurry is solved to the end where its solution promises no fall.
//
// Where no step is better, recover mends the first of these causes that is there, and the run goes on:
//     forward differences                           they become central
//     slopes beside bounds, where F's are infinite  differences take their place
//     a program that was left early in a hurry      it is solved to the end
//     a model of the Hessian that has gone wrong    it is reset, at most twice between two steps
//     violations that end each step                 their price, the elastic weight, rises as far as it can
// Between the first two it asks whether the point is as exact as differences allow, which is optimal.
//
// The price rises, too, where several programs in succession would rather pay for twice the violations, or for any: it
// is below the multipliers then, and the merit function may fall without end.
//
// What is left is an obstacle, and the first that holds names the outcome:
//     inexact              feasible, and optimal within 100 times the tolerance
//     infeasible           the same beside the rows, and not even the linearised rows can be met; or steps would lead
//                          only to where a row loses its slope
//     superbasic_limit     it has cut the program
//     unbounded            an objective that has fallen near its limit
//     too_many_iterations  the limit for one program has ended it
//     unbounded            a way down has no end: a ray of linear variables, or a clear slope far out
//     violation_limit      it ends each step
//     no_progress
class SequentialSolver {
public:
    SequentialSolver(WorkingProblem& problem, LinearisedProgram& subproblem, HessianModel& hessian,
                     const MajorRules& rules, bool only_feasible, NonlinearMonitor& monitor);
    explicit operator bool() const { return memory_ && search_ && lagrangian_; }

    // Solves the problem from a point within the bounds and linear rows where the functions are known. x: of all
    // variables and rows, with their states.
    Outcome run(double x[], const Integer state[], FunctionValues& at);

    Integer majors = 0, iterations = 0, minors = 0;  // minors: of the last major iteration
    ExceededLimit exceeded = ExceededLimit::major;
    bool feasible = false;
    double optimality = 0.0;
    double penalty() const { return merit_.penalty; }

private:
    enum class Next { step, linearise, solve };  // what the iteration goes on with

    void begin(double x[], const FunctionValues& at);
    std::optional<Outcome> linearise(double x[], FunctionValues& at);
    std::optional<Outcome> find_step(double x[]);
    std::optional<Outcome> judge(const double x[], const FunctionValues& at);
    Outcome exceed(ExceededLimit limit);
    std::optional<Outcome> advance(double x[], FunctionValues& at);
    std::optional<Outcome> recover();
    Outcome obstacle();

    double largest_slope(const double x[]);
    void assess(const double x[]);
    void tell();

    void set_weight(const FunctionValues& at);
    bool raise_weight();
    void use_central_differences(bool small_step);
    bool uses_differences() const { return problem_.functions.uses_differences(); }
    double unsure_slope(const FunctionValues& at) const;
    bool is_near() const;
    bool is_sloping() const { return slopes_visibly_ && feasible; }  // or else the violations matter more
    bool is_as_exact_as_differences() const;
    bool is_below_limit() const;
    void raise_violation_limit();
    bool has_endless_way() const;
    bool falls_without_end() const;
    bool is_exact() const { return !uses_differences() || problem_.functions.central; }
    void reset_hessian();

    std::optional<Outcome> learn(const double x[], const FunctionValues& at);
    void accept(double x[], FunctionValues& at);

    WorkingProblem& problem_;
    const GivenNonlinearProgram& p_;
    LinearisedProgram& sub_;
    const MajorRules& rules_;
    const bool only_feasible_;
    NonlinearMonitor& monitor_;
    const Integer nonlinear_;
    const double size_of_costs_;

    MeritSearch search_;
    AugmentedLagrangian& merit_;
    LagrangianCurvature lagrangian_;
    Next next_ = Next::linearise;
    MajorFlags flags_;
    Integer last_told_ = -1;
    bool has_basis_ = false, renews_derivatives_ = false;
    ProgramEnding ending_ = ProgramEnding::optimal;  // of the quadratic program

    // The elastic weight: the size of the objective's gradient, and of linear costs once it rises, times a factor that
    // grows faster and faster.
    double gradient_size_ = 1.0, factor_ = 1.0, growth_ = 10.0;

    // How things stand at x.
    double merit_value_ = 0.0, objective_ = 0.0, relative_violation_ = 0.0;
    double distance_ = 0.0;     // of the variables from 0; rows may be large near 0, too
    RowViolations violations_;  // of the slacks, which elastic mode allows
    bool optimal_ = false, converged_ = false;
    bool slopes_visibly_ = false;  // the objective within the rows
    double condition_ = 1.0;       // of the reduced Hessian

    double violation_limit_ = 0.0;  // for a step; it only rises
    bool was_hurried_ = false;      // the last program, which was left early

    // What outlives a step. An accepted one renews it.
    struct Past {
        void renew(double optimality, bool was_cut, bool pays, bool is_astray);

        double best_optimality = HUGE_VAL;
        Integer blind_steps = 0;    // since it was found
        Integer cut_programs = 0;   // in succession, by the limit on superbasic variables
        Integer paid_programs = 0;  // in succession, that would rather pay for twice the violations
        Integer steps_astray = 0;   // in succession, beside the rows: tiny ones, or towards dead ends
        // Since the last step:
        Integer resets = 0;        // of the model, after searches that failed
        bool is_thorough = false;  // programs aren't left early
    } past_;

    double *row_, *row_size_, *new_y_;  // the nonlinear rows at x, and their multipliers after the step
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
