// Sequential quadratic programming for sparse problems: each major iteration solves a quadratic program for a step, and
// searches along it for a point where the merit function is lower.
#pragma once

#include <optional>

#include "optim/sparse_nlp/lagrangian_curvature.hpp"
#include "optim/sparse_nlp/merit_search.hpp"

namespace xel::optim::sparse {

enum class Outcome : Integer {  // in the codes that callers get
    optimal = 0,
    infeasible = 1,
    unbounded = 2,
    violation_limit = 3,
    too_many_iterations = 4,
    inexact = 5,  // feasible, and nearly optimal
    superbasic_limit = 6,
    wrong_gradient = 8,
    wrong_jacobian = 9,
    no_progress = 10,
    inaccurate = 11,
    no_room = 13,
    singular = 14,
    undefined = -1,
    stopped = -2,  // by the caller
    no_memory = 20,
    internal = 21,
};
enum class ExceededLimit { major, minor, all };
Outcome outcome_of(Ending ending);

struct SequentialRules {
    SearchRules search;
    Integer most_majors, most_minors, most_iterations;  // minors: of one quadratic program, once it is feasible
    double optimality, elastic_weight, violation_limit;
    double central_interval;  // of differences
};

// How a step came about, and what the model of the Lagrangian learnt from it.
struct MajorFlags {
    // M: from a step that began nearer to the rows, m: from a change made convex, n: nothing, s, S: for the first time
    char learnt = ' ';
    char hessian = ' ';      // R: it was reset, r, f: all but its diagonal
    char limit = ' ';        // l: on changes of x, d: on violations
    char differences = ' ';  // c: central
    char subproblem = ' ';   // t, u, w: not solved to the end, unbounded, without a definite minimum
    char feasibility = ' ';  // i: the rows can't be met together
};

struct MajorNote {
    Integer major, minors;
    double step;
    double merit, violation, optimality, penalty;
    Integer superbasics;
    double condition;  // of the reduced Hessian
    bool feasible, optimal;
    MajorFlags flags;
};

class MajorMonitor : public StepMonitor, public SearchMonitor {
public:
    virtual void major_begins(Integer /*major*/) {}
    virtual void major(const MajorNote&) {}
    virtual void central_differences(bool /*small_step*/) {}
    virtual void elastic_weight_rises(double) {}

protected:
    ~MajorMonitor() = default;
};

class SequentialSolver {
public:
    SequentialSolver(WorkingProblem& problem, LinearisedProgram& subproblem, QuasiNewton& hessian,
                     const SequentialRules& rules, bool only_feasible, MajorMonitor& monitor);
    explicit operator bool() const { return memory_ && search_ && lagrangian_; }

    // From a point within the bounds and linear rows where the functions are known. x: of all variables and rows, with
    // their states.
    Outcome run(double x[], const Integer state[], FunctionValues& at);

    Integer majors = 0, iterations = 0, minors = 0;  // minors: of the last major iteration
    ExceededLimit exceeded = ExceededLimit::major;
    bool feasible = false;
    double optimality = 0.0;
    double penalty() const { return merit_.penalty; }
    double elastic_weight() const { return sub_.is_elastic ? sub_.weight : 0.0; }

private:
    enum class Next { step, linearise, solve };  // what the iteration goes on with

    void begin(double x[], const FunctionValues& at);
    std::optional<Outcome> linearise(double x[], FunctionValues& at);
    std::optional<Outcome> find_step(double x[]);
    std::optional<Outcome> judge(const double x[], const FunctionValues& at);
    std::optional<Outcome> advance(double x[], FunctionValues& at);
    std::optional<Outcome> recover(const FunctionValues& at);

    double largest_slope(const double x[]);
    void assess(const double x[]);
    void tell();

    void set_weight(const FunctionValues& at);
    bool raise_weight();
    double price() const { return sub_.is_elastic ? sub_.weight : 0.0; }  // of a unit beyond the rows' bounds
    void use_central_differences(bool small_step);
    bool uses_differences() const { return problem_.functions.uses_differences(); }
    bool is_exact() const { return !uses_differences() || problem_.functions.central; }
    void reset_hessian();

    std::optional<Outcome> learn(const double x[], const FunctionValues& at);
    void accept(double x[], FunctionValues& at);

    WorkingProblem& problem_;
    const NonlinearProgram& p_;
    LinearisedProgram& sub_;
    QuasiNewton& hessian_;
    const SequentialRules& rules_;
    const bool only_feasible_;
    MajorMonitor& monitor_;
    const Integer nonlinear_;

    MeritSearch search_;
    AugmentedLagrangian& merit_;
    LagrangianCurvature lagrangian_;
    Next next_ = Next::linearise;
    MajorFlags flags_;
    Integer last_told_ = -1;
    bool has_basis_ = false, renews_derivatives_ = false;
    Ending ending_ = Ending::optimal;  // of the quadratic program

    // The elastic weight: the size of the objective's gradient times a factor that grows faster and faster.
    double gradient_size_ = 1.0, factor_ = 1.0, growth_ = 10.0;

    // At x.
    double merit_value_ = 0.0, relative_violation_ = 0.0;
    Violations violations_;  // of the slacks, which elastic mode allows
    bool optimal_ = false, converged_ = false;
    bool slopes_visibly_ = false;  // the objective within the rows
    double condition_ = 1.0;       // of the reduced Hessian

    double most_violation_ = 0.0;  // that a step may lead to
    double best_optimality_ = HUGE_VAL;
    Integer blind_steps_ = 0;  // since it was found
    Integer central_majors_ = 0;
    Integer resets_ = 0;        // of the Hessian in succession, after searches that failed
    Integer rejected_ = 0;      // changes in succession that said nothing
    bool was_reset_ = false;    // in this major iteration
    bool is_thorough_ = false;  // with many superbasic variables, too

    double *row_, *new_y_;  // the nonlinear rows at x, and their multipliers after the step
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
