// The interval at which differences estimate the derivative of one function by one variable best: longer ones leave out
// more of its curvature, shorter ones lose more digits to the errors of its values.
//
//     DifferenceInterval interval{.f = f(x), .precision = f_prec, .best = ..., .h = ...};
//     while (!interval.done) interval.take(f(x + interval.h), f(x + 2 * interval.h));
#pragma once

#include <cmath>

#include "xel/types.h"

namespace xel::optim {

// What the function looks like along the variable.
enum class Course : Integer { usual, constant, linear_or_odd, too_curved, small_slope };

struct DifferenceInterval {
    // ---- What the caller sets ----

    double f;          // at x
    double precision;  // the relative error of the values
    double best;       // a first guess, which becomes the interval for forward differences
    double h;          // the trial: f is wanted at x + h and x + 2h
    double error = precision * (1.0 + std::fabs(f));  // of the values
    bool traces = false;                              // into the debug file

    // ---- What it tells ----

    bool done = false;
    Course course = Course::usual;
    double central = 0.0;      // the interval for central differences
    double error_bound = 0.0;  // of a forward difference at best
    // The derivative by forward and by one-sided central differences, and the second derivative.
    double slope = 0.0, central_slope = 0.0, curvature = 0.0;
    Integer rounds = 0, most_rounds = 3;

    void take(double f1, double f2);

    // ---- What it remembers ----

    enum class Change : Integer { none, lengthens, shortens } change = Change::none;
    bool is_noisy = true;  // no trial has shown more slope than noise
    double factor = 0.0, previous_h = 0.0;
    struct Estimate {
        double h = 0.0, slope = 0.0, central_slope = 0.0, curvature = 0.0;
    } kept{};  // of the last trial that did

private:
    void give_up();
};

}  // namespace xel::optim
