// The search along the step of a subproblem for a point where the merit function is sufficiently lower
// (step_search.hpp).
//
// run() evaluates the merit function at one step after the other. With nonlinear constraints and exact derivatives,
// each says whether longer ones may follow (limit_step), and has no value where it would be a dead end
// (is_dead_end).
//
// settle() is for a search that found no better point than one where constraints don't hold. There the merit function
// may mislead, or the way back to linear constraints be tiny: the step is taken as a whole, provided that it helps.
#pragma once

#include <cmath>

#include "optim/dense_nlp/subproblem.hpp"
#include "optim/smooth/step_search.hpp"

namespace xel::optim {

// The longest step within the bounds of the variables, of the linear constraints and of the slacks; shortest at least,
// longest at most.
double step_to_bounds(const SmoothProgram& program, const Step& step, const MeritFunction& merit, double shortest,
                      double longest, const Trace& trace);

class LineSearch {
public:
    LineSearch(SmoothProgram& program, const Step& step, MeritFunction& merit, const Xel_Optim_Options& options);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    const bool has_derivatives;  // the caller supplies all of them
    // The error of the merit function's values.
    double noise(double merit) const
    {
        return (std::fabs(merit) + program_.unit) * options_.f_prec + program_.objective.rounding();
    }

    // ---- Of each search ----

    Trace trace{};
    double first = 1.0;     // trial step
    double doubtful = 1.0;  // from here on a step must be worth it: longer ones are taken where the Lagrangian curves
                            // too little for the Hessian to learn from them
    double longest = 1.0;
    double shortest = 0.0;  // of interest

    // Moves the program and the merit function to the best point found. False when the caller wants to stop.
    bool run(MeritFunction::Value start);

    // Settles on a point after a search that failed. False when the caller wants to stop.
    bool settle(MeritFunction::Value start);

    StepEnding ending = StepEnding::none;
    bool failed() const { return ending > StepEnding::improved; }
    double alfa = 0.0;
    double* x_start = nullptr;
    // What the derivatives at the new point tell: the change of the nonlinear constraints along dx, and the slope of
    // the Lagrangian with the subproblem's multipliers. Without all derivatives they have to be computed then.
    double* change = nullptr;
    double lagrangian_slope = 0.0;
    void measure_slopes(double slope, const MatrixView<const double>& jacobian, double new_change[],
                        double& lagrangian) const;
    Integer values = 0;

private:
    struct Trial {
        double f, merit, merit_slope, lagrangian_slope;
        bool is_dead_end = false;
    };
    StepSearch new_search(MeritFunction::Value start) const;
    bool evaluate(double at, Trial& trial);
    bool is_dead_end(double f) const;
    void limit_step(double at, const Trial& trial);
    bool helps(const Trial& trial, MeritFunction::Value start) const;
    void keep(const Trial& trial);
    void move(double at);

    SmoothProgram& program_;
    const Step& step_;
    MeritFunction& merit_;
    const Xel_Optim_Options& options_;
    double *g_ = nullptr, *change_ = nullptr;
    double lagrangian_slope_start_ = 0.0, curvature_ = 0.0;  // curvature: as the last trial showed it
    const WorkArrays memory_;
};

}  // namespace xel::optim
