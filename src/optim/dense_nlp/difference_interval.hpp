// The interval at which differences estimate the derivative of one function by one variable best: longer ones leave out
// more of its curvature, shorter ones lose more digits to the errors of its values. P. E. Gill, W. Murray, M. A.
// Saunders and M. H. Wright, Computing forward-difference intervals for numerical optimization, 1983.
//
// The curvature tells how long it is. So an interval is wanted for that first, at which some of the second difference
// is noise, but not most of it. The first trial says whether others have to be shorter or longer (choose_change). Each
// is judged by the first of these that applies:
//
//     goes_too_far    the first shorter one with too much noise: the trial before it was better, and is taken
//     shows_curvature little enough is noise; when they get shorter, so much as well that they needn't go on: it is
//                     taken
//     give_up         there have been most_rounds trials. The function is constant where none has shown more slope
//                     than noise, linear or odd where noise hides its curvature, and too curved where it never did
//     else            the next one is longer or shorter
//
//     DifferenceInterval interval{.f = f(x), .f_prec = f_prec, .best = ..., .h = ...};
//     while (!interval.done) interval.take(f(x + interval.h), f(x + 2 * interval.h));
#pragma once

#include "optim/smooth/sizes.hpp"
#include "xel/types.h"

namespace xel::optim {

// What the function looks like along the variable.
enum class Course : Integer { usual, constant, linear_or_odd, too_curved, small_slope };

struct DifferenceInterval {
    // ---- What the caller sets ----

    double f;                                  // at x
    double f_prec;                             // the relative error of the values
    double best;                               // a first guess, which becomes the interval for forward differences
    double h;                                  // the trial: f is wanted at x + h and x + 2h
    double error = f_prec * size_from_one(f);  // of the values
    bool traces = false;                       // into the debug file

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
    // How much of each difference may come from the errors of the values.
    struct Noise {
        double of_slope, of_curvature;
    };
    Noise measure(double f1, double f2);
    void choose_change(double noise);
    bool goes_too_far(double noise) const;
    bool shows_curvature(double noise) const;
    void conclude();
    void give_up();
    void trace_values(double f1, double f2, double wide_slope, const Noise& noise) const;
    void trace_verdict() const;
};

}  // namespace xel::optim
