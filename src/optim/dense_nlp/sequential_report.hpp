// The iterations of sequential quadratic programming as they are reported.
#pragma once

#include "optim/dense_nlp/subproblem.hpp"

namespace xel::optim {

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
    double violation;                // length of all violations,
    double nonlinear_violation;      // and of those of the nonlinear constraints
};

struct MajorIteration {
    const SmoothProgram& program;
    const WorkingSet& set;
    const HessianFactor& r;
    const Step& step;  // to come
    const Events& events;
    const Convergence& convergence;
    Integer number, minor_iterations, evaluations;
    double alfa;  // the step taken to get here
    double merit, penalty;
    double* x;     // as the caller sees it
    double* work;  // of n elements
};

void report_iteration(const MajorIteration& iteration, const Monitor& monitor, bool has_minor_reports);

}  // namespace xel::optim
