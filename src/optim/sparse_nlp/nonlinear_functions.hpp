// A sparse nonlinear program as the caller gives it, and its functions with whatever derivatives are left out.
#pragma once

#include <utility>

#include "frame/workspace.hpp"
#include "xel/e04.h"

namespace xel::optim::sparse {

struct RowViolations {
    Integer count = 0;
    double sum = 0.0;
};

// The first ncnln rows have a nonlinear part in the first njnln variables, the objective one in the first nonln.
struct GivenNonlinearProgram {
    Integer n, m, ncnln, nonln, njnln;
    Integer iobj;  // the row with the linear part of the objective, from 1; 0: there is none
    const double* a;
    const Integer *ha, *ka;  // rows from 1, places from 0; in each column the nonlinear rows come first
    const double *bl, *bu;
    double infinity;
    bool has_dummy_row = false;  // in place of an objective row: the first one

    Integer nonlinear_variables() const { return nonln > njnln ? nonln : njnln; }
    bool is_jacobian(Integer j, Integer k) const { return j < njnln && ha[k] <= ncnln; }
    Integer jacobian_elements() const;
    // visit(row, variable, element) for the derivatives of the nonlinear rows, by columns; all from 0
    template <class Visit>
    void each_derivative(Visit&& visit) const
    {
        Integer element = 0;
        for (Integer j = 0; j < njnln; ++j)
            for (Integer k = ka[j]; k < ka[j + 1] && ha[k] <= ncnln; ++k) visit(ha[k] - 1, j, element++);
    }
    bool has_lower(std::ptrdiff_t j) const { return bl[j] > -infinity; }
    bool has_upper(std::ptrdiff_t j) const { return bu[j] < infinity; }
    bool is_fixed(std::ptrdiff_t j) const { return bl[j] == bu[j]; }
    // visit(row, variable, coefficient) for what is linear in all rows
    template <class Visit>
    void each_coefficient(Visit&& visit) const
    {
        for (Integer j = 0; j < n; ++j)
            for (Integer k = ka[j]; k < ka[j + 1]; ++k)
                if (!is_jacobian(j, k)) visit(ha[k] - 1, j, a[k]);
    }
    // The same in the nonlinear rows
    template <class Visit>
    void each_linear_term(Visit&& visit) const
    {
        for (Integer j = njnln; ncnln > 0 && j < n; ++j)
            for (Integer k = ka[j]; k < ka[j + 1]; ++k)
                if (ha[k] <= ncnln) visit(ha[k] - 1, j, a[k]);
    }
    // How far a value of variable or row j is from its bounds.
    double beyond(std::ptrdiff_t j, double value) const;
    // Moves the first variables back that are beyond a bound, where functions may have no value. A quadratic program's
    // bounds may have given way to rounding errors.
    void keep_within_bounds(double x[], Integer variables) const;
    // The violations of the nonlinear rows, whose values follow the variables in x, by more than the tolerance.
    RowViolations violations(const double x[], double tolerance) const;
    void add_linear_terms(const double x[], double row[]) const
    {
        each_linear_term([&](Integer i, Integer j, double factor) { row[i] += factor * x[j]; });
    }
    void find_linear_part(const double x[], double row[]) const;  // of all rows

    // Half the sum of squares of the variables that the rows concern, in place of the objective.
    GivenNonlinearProgram without_objective() const;
};

// Tolerances, steps, intervals of differences and the first model of the Hessian are made for sizes near 1. Within
// these limits they still do.
inline constexpr double large_size = 1000.0, small_size = 1.0 / large_size;

enum class Evaluation { done, undefined, stopped };

// How a run ends.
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
constexpr Outcome outcome_of(Evaluation answer)
{
    return answer == Evaluation::done      ? Outcome::optimal
         : answer == Evaluation::undefined ? Outcome::undefined
                                           : Outcome::stopped;
}

struct DifferenceRules {
    double forward, central;  // intervals, relative to 1 + |x|
    bool jacobian;            // whether the caller claims to supply all elements that aren't constant
};

// What the functions are at one point.
struct FunctionValues {
    double f = 0.0;            // the nonlinear part of the objective
    double *g, *c, *jacobian;  // its gradient, the nonlinear parts of the rows, their derivatives by columns
};

struct FunctionCounts {
    Integer all = 0, with_derivatives = 0, forward = 0, central = 0;

    FunctionCounts& operator+=(const FunctionCounts& more)
    {
        all += more.all;
        with_derivatives += more.with_derivatives;
        forward += more.forward;
        central += more.central;
        return *this;
    }
};

// Derivatives by a fixed variable matter to its multiplier alone: where they aren't finite, or a difference finds no
// value, they are 0.
class NonlinearFunctions {
public:
    // Without objfun the objective is that of without_objective().
    NonlinearFunctions(const GivenNonlinearProgram& program, Xel_Objective objfun, Xel_SparseConstraints confun,
                       const DifferenceRules& rules, Xel_Comm* comm);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // Values, and the derivatives that the caller sets; the others are left unset.
    Evaluation begin(const double x[], FunctionValues& at);
    // Finds these, by differences unless they are constant, and slopes of F that aren't finite on a bound.
    Evaluation complete(const double x[], FunctionValues& at);

    Evaluation evaluate(const double x[], FunctionValues& at) { return call(x, at, 0); }
    // begin() and complete(). The first points of a run at which a slope of F isn't finite count as undefined, until
    // one is completed all the same.
    Evaluation evaluate_all(const double x[], FunctionValues& at);
    // Estimates the derivatives that the caller left out at x, where all else is known, by the differences that are now
    // in force.
    Evaluation estimate_again(const double x[], FunctionValues& at);
    // Where no step was better: whether slopes beside a bound stood for infinite ones, which are left to differences from
    // now on. That of a root is so steep beside 0 that no step leads back from there.
    bool doubt_steep_slopes() { return has_steep_slopes_ && !std::exchange(doubts_steep_slopes_, true); }
    // The last call of a run.
    Evaluation finish(const double x[], FunctionValues& at);

    bool uses_differences() const { return uses_differences_; }
    // Whether slopes beside a bound have stood for infinite ones.
    bool has_steep_slopes() const { return has_steep_slopes_; }
    // From now on the intervals of differences are for variables in these units, unless all are near 1, and without
    // nonlinear rows also for the sizes at x of those below 1: longer intervals tell nothing of what ends near 1e-5, as
    // the constant of a variance does. Where F is the same at x and the ends of all intervals so far, shorter ones are
    // left to variables below 0.001, if all are below 1. Returns whether the estimates so far had quite others.
    bool follow_sizes(const double x[], const double unit[]);
    // Where F is the same at x and the ends of a small variable's interval after a pass, that may be too short for the
    // digits of F. If so, returns true, and the variable's size doesn't count any more. At the start it does: a rate
    // has no slope as long as what it changes is 0.
    bool doubt_sizes();
    bool has_found_slope() const;  // whether the next estimate, with longer intervals, shows one there

    // For checks of the derivatives: values alone, and the elements of the Jacobian that the matrix holds.
    Evaluation constraints_at(const double x[], double c[]) { return constraints(x, c, spare_j_, 0); }
    Evaluation objective_at(const double x[], double& f) { return objective(x, f, spare_g_, 0); }
    void take_constants(FunctionValues& at) const;
    // Sets what the caller sets; the other derivatives stay as they are.
    Evaluation constraints_into(const double x[], FunctionValues& at) { return constraints(x, at.c, at.jacobian, 2); }
    Evaluation objective_into(const double x[], FunctionValues& at) { return objective(x, at.f, at.g, 2); }
    const Integer* jacobian_starts() const { return start_; }  // by columns

    // The same constraints with the objective of program.without_objective(), which is given.
    NonlinearFunctions without_objective(const GivenNonlinearProgram& other) const
    {
        return NonlinearFunctions(other, nullptr, confun_, rules_, comm_);
    }

    bool central = false;
    FunctionCounts constraint_calls, objective_calls;
    Integer stop_flag = 0;  // the caller's, to stop the run
    static constexpr double unset = -111111.0;

private:
    Evaluation call(const double x[], FunctionValues& at, Integer mode);
    Evaluation constraints(const double x[], double c[], double jacobian[], Integer mode);
    Evaluation objective(const double x[], double& f, double g[], Integer mode);
    Evaluation callers_answer();

    struct Offsets {  // of the points for a difference; second: 0 for a forward one
        double first, second;
    };
    Offsets offsets(double x, Integer j) const;
    Evaluation look_beside_bounds(const double x[], FunctionValues& at);
    bool leave_bounds(const double x[], const double g[], double part, double limit);
    Evaluation take_slopes_beside(const double x[], FunctionValues& at);
    Evaluation constraints_beside(const double x[], double c[]);
    Evaluation estimate_jacobian(const double x[], FunctionValues& at);
    Evaluation estimate_gradient(const double x[], FunctionValues& at);
    void group_columns(const double jacobian[]);

    const GivenNonlinearProgram& p_;
    const Xel_Objective objfun_;
    const Xel_SparseConstraints confun_;
    const DifferenceRules rules_;
    Xel_Comm* const comm_;
    bool last_ = false, uses_differences_ = false;
    bool has_steep_slopes_ = false, doubts_steep_slopes_ = false;
    // Costs that grow like a root draw x onto its bounds, where their slopes are infinite. Shorter steps often lead to
    // a better minimum: with 1 in place of 30, one plan in ten under nonlinear rows ends dearer. But if all are
    // shorter, x only creeps towards the bound; and what the rows hold there has such slopes after any step.
    Integer avoidable_points_ = 30;
    Integer groups_ = 0;
    bool *lacks_g_, *lacks_jacobian_;  // what the caller left out the last time
    bool* is_flat_;                    // F, at x and the ends of the last interval
    bool* follows_x_;                  // whether the size at x counts for the interval
    double* unit_;                     // of the variables, for the intervals
    double *constant_, *x_, *spare_g_, *spare_j_, *c_first_, *c_second_;
    Integer *start_, *group_, *mark_;  // by variables: where their Jacobian elements begin, their group; by rows
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
