// Safeguarded searches for a step along a direction of descent, by polynomial fits inside a shrinking interval: P. E.
// Gill and W. Murray, Safeguarded steplength algorithms for optimization using descent methods, 1974. The caller
// evaluates the function at one step after the other.
//
// Each value makes its step the best one, if that is_better (advance), or else an end of the interval (reject). Then
// the search goes on unless one of these holds:
//
//     has_most_values   no more values are allowed
//     stays_flat        this value and the best ones differ by rounding errors; without slopes
//     is_negligible     all steps that are left are shorter than any of interest; without slopes
//     is_tight          the interval has no room for another step. If none is better than 0, steps may first get closer
//                       to each other (exhausts_start)
//     meets_target      the slope at the best step is small enough
//
// How it ends then: negligible; found, if the target is met; improved, if the best step isn't 0; or else as the limit
// that was reached. A search that judges_descent asks of a step as well that it falls_enough, and ends with any step
// that does where the interval is tight or the values are flat.
//
// The searches of line_minimiser.hpp have the same source. They ask for a fair fall only at their end, and go back
// then. Callers keep the state of either kind between its values, so that each has an order of operations of its own.
//
//     StepSearch search{.uses_slopes = true, .slope0 = ..., ...};
//     for (search.start(1.0); !search.done;) {
//         const auto [f, slope] = evaluate(search.step);
//         search.take(f, slope);
//         if (search.improved) keep what belongs to this step
//     }
//     use search.best_step, unless search.failed()
#pragma once

#include <cmath>

#include "xel/types.h"

namespace xel::optim {

// How a search ended.
enum class StepEnding : Integer {
    none,             // it goes on
    found,            // a step that meets the tests,
    found_longest,    // and is the longest one allowed
    improved,         // a better step than 0, which doesn't meet them
    no_room,          // nothing better, and hardly a step allowed at all
    negligible,       // the interval shrank below what is of interest
    no_improvement,   // it closed in on 0, or the values differ by rounding errors
    too_many_values,  // without a better step
    refused,          // no step is allowed, or the function doesn't fall at 0
};

struct StepSearch {
    // ---- What the caller sets ----

    // Slopes come with the values, and the fits are cubic.
    bool uses_slopes = false;
    // Whether the function is the objective itself, so that a step must make it fall by a fair part of what the slope
    // promises. Else the values and slopes are given less that part, with 0 at 0: then any that fall will do.
    bool judges_descent = false;

    double f0 = 0.0, slope0 = 0.0;
    double target_slope = 0.0;  // a step will do where the slope is no steeper, either way
    double noise = 0.0;         // the absolute error of the values
    double longest = 0.0;       // no step is longer; it may shrink while the search runs
    double shortest = 0.0;      // shorter ones are of no interest; for searches without slopes
    // Steps are evaluated relative * step + absolute apart. Where nothing better turns up, absolute shrinks as far as
    // least.
    double absolute = 0.0, relative = 0.0, least = 0.0;
    Integer most_values = 15;
    bool traces = false;  // into the debug file

    // ---- What it tells ----

    double step = 0.0;  // to evaluate next
    bool done = true;
    bool improved = false;  // the step taken last is the best so far
    StepEnding ending = StepEnding::none;
    double best_step = 0.0, best_f = 0.0, best_slope = 0.0;
    Integer values = 0;  // taken so far

    bool failed() const { return ending > StepEnding::improved; }

    void start(double first_step);
    // What is no number counts as a bad value.
    void take(double f, double slope = 0.0);

    // ---- What it remembers ----

    struct Point {
        bool known = false;
        double offset = 0.0;  // from the best step
        double f = 0.0, slope = 0.0;
    };

    bool bracketed = false;     // the upper end has been evaluated
    bool cramped = false;       // the longest step is hardly one
    bool extrapolates = false;  // the fit reaches beyond the best two steps
    bool moved = false;         // there is a better step than 0
    double a = 0.0, b = 0.0;    // the interval, as offsets from the best step
    double f_at_a = 0.0;
    Integer same_a = 0, same_b = 0;  // values in succession that left that end where it was
    double offset = 0.0;             // of step from the best one
    double factor = 0.0;             // of extrapolation
    double margin = 0.0;             // a step this near to the longest becomes the longest
    double unsure_below = 0.0;       // the fall that is asked of shorter steps is lost in the noise
    bool flat = false;               // the last value was that of the best step but for rounding errors
    Point w{}, v{};                  // the second and the third best step

private:
    // The next step as an offset from the best one, and how its fit came about.
    struct Fit {
        double s, q;       // w.offset * s / q; none for q = 0
        double low, high;  // where it is trusted
    };

    double spacing(double at) const { return relative * at + absolute; }
    bool falls_enough(double at, double f) const;
    bool is_better(double f, double slope) const;
    bool beats(double f, const Point& other) const;
    void advance(double f, double slope);
    void reject(double f, double slope);
    void remember(double f);
    bool has_most_values() const { return values >= most_values; }
    bool is_negligible() const { return !uses_slopes && best_step + b <= shortest; }
    bool is_tight(double width, double apart) const { return !(width > 2.0 * apart); }
    bool best_ones_are_flat() const { return v.known && std::fabs(best_f - v.f) <= noise; }
    bool meets_target() const;
    bool exhausts_start(double& apart);
    StepEnding judge(bool stays_flat, double& apart);
    StepEnding judge_descent(double& apart);
    Fit fit() const;
    double safe_offset(Fit& fit);
    double next_offset(double apart);
    void place(double apart);
    void trace_start() const;
    void trace(double f, double slope, double apart) const;
};

}  // namespace xel::optim
