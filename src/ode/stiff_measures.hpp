// How the stiff engine weighs errors, begins, and looks inside a step.
#pragma once

#include "ode/system.hpp"

namespace xel::ode {

// The tolerances of each component: kind 1 both are the same for all; 2 absolute has an element for each; 3 relative
// has; 4 both have.
struct Tolerances {
    const double *relative, *absolute;
    Integer kind;

    double rtol(std::ptrdiff_t i) const { return relative[kind >= 3 ? i : 0]; }
    double atol(std::ptrdiff_t i) const { return absolute[kind == 2 || kind == 4 ? i : 0]; }
    double weight(std::ptrdiff_t i, double y) const { return rtol(i) * std::fabs(y) + atol(i); }
};

// w := the reciprocal weights for y. Returns 0, or the last component, from 1 on, whose weight vanishes; w stays then.
Integer set_weights(Integer n, const Tolerances& tolerances, const double y[], double w[]);

enum class WeightedNorm : Integer { largest = 1, mean_square = 2 };
// The norm of v * w, element by element. Where its square would overflow it is cut down, which cut tells; a NaN comes
// through.
double weighted_norm(WeightedNorm kind, Integer n, const double v[], const double w[], bool* cut = nullptr);

// The size of a first step from t towards tout, where the solution changes by yprime; 0 for too short a range.
double first_step(Integer n, double t, double tout, const double y[], const double yprime[], const double w[],
                  const Tolerances& tolerances, WeightedNorm kind);

// The history at the end of a step, and how it was reached.
struct StepEnd {
    const double* history;
    std::ptrdiff_t stride;
    double t;
    double h;   // the step for which the history is scaled,
    double hu;  // and the one that led to t
    Integer order;
};

// The position of t in terms of h, 0 at the end of the step.
double position_in_step(const StepEnd& end, double t);
bool lies_in_step(const StepEnd& end, double t);

// The derivative of order k at t. With the last correction, divided by -(test constant * l0), successive steps meet
// without a corner; without it (NULL) only their values agree.
void interpolate(const StepEnd& end, Integer n, double t, Integer k, Integer method, const double correction[],
                 double y[]);

}  // namespace xel::ode
