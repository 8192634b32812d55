// One trial step of a Runge-Kutta pair. Two things end it early: while the first step is being chosen, slopes that
// change too much (shorten_first_step), after which it begins again with a shorter h; and the early error of the 4(5)
// pair.
#pragma once

#include "ode/rk_record.hpp"

namespace xel::ode {

// The vectors of a step. y_new also serves the stages; error receives the estimate of the local error.
struct RkTrial {
    const double *y, *yp;
    double* stages;
    const double* weights;
    double *y_new, *error;
};

// What the main integration has beyond the assessment's: its weights follow the solution, and while the first step is
// being chosen (searching), stages that change too much shorten it.
struct RkMainStep {
    double* weights;
    double shortest;
    const double* thres;
    Boolean* searching;
};

// Tries a step from t and returns the size of its local error in terms of the weights. A step whose error is beyond tol
// may be given up halfway. main: NULL in the assessment of the true error.
double try_step(System& f, Xel_RK_State& s, double t, const RkTrial& at, double tol, double& h, const RkMainStep* main);

// The first estimate of the error that the 4(5) pair has, after six stages; y_new is the argument of the seventh.
// Without thres the weights hold.
double early_error(const Xel_RK_Pair& pair, Integer neq, double h, const RkTrial& at, const double* thres);

struct RkPoint {
    double t;
    const double *y, *yp;
};
// Whether the slopes change so much from the start of the step to one of its stages that h is too long; shortens it.
bool shorten_first_step(const Xel_RK_State& s, const RkPoint& start, const RkPoint& stage, double weights[], double& h);

}  // namespace xel::ode
