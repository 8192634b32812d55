// Sequential quadratic programming for sparse problems: each step comes from a quadratic program, and a search along it
// looks at the objective plus weighted violations of the nonlinear rows. Where these can't be met, or only with huge
// multipliers, their violations get a price in the quadratic program, too.
#pragma once

#include <cmath>
#include <optional>

#include "optim/sparse_nlp/linearised_program.hpp"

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
    Integer most_majors, most_minors, most_iterations;  // minors: of one quadratic program, once it is feasible
    double feasibility, optimality, elastic_weight, step_limit, unbounded, violation_limit, f_precision;
    double forward_interval, central_interval;
    double search_slope;  // a search for the minimum along a step is done where the slope has fallen by this factor
    bool searches_with_slopes;
    Integer hessian_period;  // of resets
    static constexpr Integer many_superbasics = 200;
    double sign;                  // -1 maximises
    double longest_change = 0.0;  // of a variable in one step, relative to the size of x; 0: any
};

struct MajorNote {
    Integer major, minors;
    double step;
    double merit, violation, optimality, penalty;
    Integer superbasics;
    bool feasible, optimal;
    // The last step was shortened by the limit on changes of x, or on violations.
    bool was_limited, was_violating;
    bool central, elastic, was_reset;
};

class MajorMonitor {
public:
    virtual void major_begins(Integer /*major*/) {}
    virtual void major(const MajorNote&) {}
    virtual void central_differences(bool /*small_step*/) {}
    virtual void elastic_weight_rises(double) {}
    virtual void elastic_begins(bool /*infeasible*/, double /*weight*/) {}
    virtual void feasibility_begins() {}  // the objective counts no more, or not for now
    virtual void hessian_reset() {}
    virtual void search_restarts() {}

protected:
    ~MajorMonitor() = default;
};

class SequentialSolver {
public:
    SequentialSolver(const NonlinearProgram& program, NonlinearFunctions& functions, LinearisedProgram& subproblem,
                     QuasiNewton& hessian, const SequentialRules& rules, MajorMonitor& monitor);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Multipliers of the nonlinear rows, as an earlier run left them: the merit function begins with weights to match.
    void expect(const double multipliers[]);
    // From a point within the bounds and linear rows where the functions are known.
    Outcome run(double x[], FunctionValues& at);

    Integer majors = 0, iterations = 0, superbasics = 0;
    ExceededLimit exceeded = ExceededLimit::major;
    bool feasible = false;
    double violation = 0.0;  // the sum over the nonlinear rows
    Integer violated = 0;
    double optimality = 0.0, penalty = 0.0, elastic_weight = 0.0;

private:
    enum class Search { found, failed, violating, stopped, undefined };

    std::optional<Outcome> linearise(const double x[], FunctionValues& at);
    std::optional<Outcome> judge(const double x[], const FunctionValues& at, bool& moves);
    std::optional<Outcome> advance(double x[], FunctionValues& at);
    std::optional<Outcome> recover(Search found);
    void adapt_reach(const double x[]);
    void use_central_differences(bool small_step);
    bool is_exact() const { return !functions_.uses_differences() || functions_.central; }

    Outcome find_step(const double x[]);
    void assess(const double x[]);
    double merit(const double x[], const FunctionValues& at);  // and row_ := the nonlinear rows
    void choose_weights();
    void tell(const double x[], const FunctionValues& at, bool optimal);

    void move(const double x[], double alfa);
    Evaluation evaluate_trial(bool all);
    Search search(const double x[], const FunctionValues& at);
    Search search_corrected(const double x[], double value);
    Search search_merit(const double x[], double limit);
    Search search_objective(const double x[], const FunctionValues& at, double limit);
    double room(const double x[]) const;
    bool corrects(const double x[]);
    Evaluation accept(double x[], FunctionValues& at);
    void learn(const double x[], const FunctionValues& at);
    void reset_hessian();
    bool restores_feasibility();
    void resume();
    void begin_anew();
    double sign() const { return restores_ ? 0.0 : rules_.sign; }
    double price() const { return restores_ ? 1.0 : factor_ * gradient_size_; }  // of violations, in elastic mode
    void begin_elastic(bool infeasible);
    bool stands_still(double merit);
    double objective(const double x[], const FunctionValues& at) const;
    double noise(double value) const;

    const NonlinearProgram& p_;
    NonlinearFunctions& functions_;
    LinearisedProgram& sub_;
    QuasiNewton& hessian_;
    const SequentialRules& rules_;
    MajorMonitor& monitor_;
    const Integer nonlinear_, elements_;

    double gradient_size_ = 1.0, factor_ = 1.0;  // of the elastic weight
    bool restores_ = false;                      // looks for a feasible point alone
    Integer restorations_ = 0, resets_ = 0;
    bool elastic_ = false, is_partial_ = false;  // partial: the quadratic program wasn't solved to the end
    bool has_ray_ = false;                       // of linear variables, along which it is unbounded
    bool was_limited_ = false, was_violating_ = false, was_reset_ = false;
    double slope_ = 0.0, merit_ = 0.0, alfa_ = 0.0, largest_violation_ = 0.0, x_norm_ = 0.0, step_norm_ = 0.0;
    double most_violation_ = 0.0;
    double reach_ = 0.0;  // of a step in elastic mode, as rules_.longest_change
    double best_optimality_ = HUGE_VAL, fallen_ = 0.0;
    double longest_ = HUGE_VAL;  // step, after one to where a derivative isn't defined
    Integer minors_ = 0, still_ = 0, crowded_ = 0, since_reset_ = 0;
    bool is_complete_ = false;  // trial_ has its derivatives
    bool lacks_memory_ = false;
    bool is_thorough_ = false;  // with quadratic programs of many superbasic variables, too
    bool renews_ = false;       // the derivatives, before the next quadratic program
    FunctionValues trial_;
    double *trial_x_, *weight_, *linear_, *row_, *shift_, *s_, *y_, *direction_, *duals_, *best_g_, *straight_;
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
