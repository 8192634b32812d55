// The search along the step of a quadratic program for a point where the merit function is lower: the objective, what
// the nonlinear rows add to it, and in elastic mode the price of what they miss. It tries in this order:
//     the first step, if all it promises is less than rounding errors    found, if it does no more harm than they
//     the safeguarded search of the dense solvers                        failed, if no step is lower than the noise
//                                                                        allows
// and begins anew with a tenth of the step where
//     the functions or their derivatives aren't defined
//     the objective is beyond its limit                  failed, if it was near that before
//     the nonlinear rows are violated by too much
//     it is a dead end: slopes have vanished that would tell the way back to a violated row; or, without nonlinear rows,
//     that of the objective in a variable that has gone far, but not to the minimum of a parabola
// until that is negligible beside x, which is failed, too.
#pragma once

#include "optim/sparse_nlp/augmented_lagrangian.hpp"
#include "optim/sparse_nlp/linearised_program.hpp"

namespace xel::optim::sparse {

inline constexpr double lost_slopes = 1e-8;  // what is left of slopes that no longer lead back

struct SearchRules {
    bool uses_slopes;
    double target_slope;  // the search is done where the slope has fallen by this factor
    double f_precision, forward_interval;
    double step_limit;      // for a change of x, relative to its size
    double longest_step;    // that counts as finite
    double smallest_pivot;  // variables that move less, relative to the others, don't
    double unbounded;       // objectives beyond this count as undefined
    double feasibility;
    double sign;  // -1 maximises
    // Whether violations cost much from the first step on, before any multiplier is known, and no step may end where
    // the objective has no slope.
    bool is_cautious = false;
};

class MeritSearch {
public:
    MeritSearch(WorkingProblem& problem, const LinearisedProgram& subproblem, const SearchRules& rules,
                NonlinearMonitor& monitor);
    explicit operator bool() const { return memory_ && merit; }

    AugmentedLagrangian merit;

    // The step from x that the quadratic program gives, where the slacks in x miss their bounds by so much in all.
    void find_direction(const double x[], double infeasibility);
    double x_norm = 0.0, norm = 0.0;  // of x, and of the step
    double* direction;                // of all variables and rows; those of the multipliers follow

    // The objective with its sign, and all of the merit function.
    double objective(const double x[], double f) const;
    double merit_at(const double x[], const FunctionValues& at) const;

    // Chooses penalties for the step. curvature: that of the model along it.
    void choose_penalties(const double x[], const FunctionValues& at, double curvature);
    double slope = 0.0;  // of the merit function along the step, at x
    double noise() const;
    double unbounded() const { return rules_.unbounded / problem_.objective_unit(); }

    enum class Ending { found, failed, stopped, undefined };
    // at: the functions at x. most_violation: of the nonlinear rows. blindly: a first step whose gain is lost in
    // rounding errors will do.
    Ending run(const double x[], const FunctionValues& at, double most_violation, bool blindly);
    double length = 0.0;                              // of the step taken, as a part of the whole
    bool was_limited = false, was_violating = false;  // by the limits on changes of x and on violations
    bool was_at_dead_end = false;                     // a longer step would have ended there
    double* point;                                    // where it ends
    FunctionValues found;
    void follow_multipliers(double y[]) const;  // y := those at the end

private:
    Ending step_blindly(const double x[], double part);
    Ending search(const double x[], double longest, double first);
    Evaluation evaluate(double part, double& value, double& slope_there);
    void measure_slopes(const FunctionValues& at, double size[]) const;
    bool is_dead_end(const double x[], const FunctionValues& at);
    bool is_on_plateau(const double x[], const FunctionValues& at) const;
    void move(const double x[], double part);
    double room(const double x[]) const;
    double shortest(const double x[]) const;
    // Whether the objective has fallen beyond the limit on its size.
    bool is_beyond_limit(double f) const { return p_.nonln > 0 && -rules_.sign * f > unbounded(); }
    bool uses_slopes() const { return rules_.uses_slopes && !problem_.functions.uses_differences(); }

    WorkingProblem& problem_;
    const GivenNonlinearProgram& p_;
    const LinearisedProgram& sub_;
    const SearchRules& rules_;
    NonlinearMonitor& monitor_;
    const std::ptrdiff_t all_;
    double value_ = 0.0, f_ = 0.0;  // of the merit function and the objective's nonlinear part at x
    double infeasibility_ = 0.0, infeasibility_change_ = 0.0;
    FunctionValues trial_;
    double *dy_, *violation_, *change_, *linear_change_;  // of the nonlinear rows
    double* slopes_;                                      // the sizes of their derivatives at x
    const WorkArrays memory_;
};

}  // namespace xel::optim::sparse
