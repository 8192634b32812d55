// Minimisation along a line by safeguarded polynomial fits: P. E. Gill and W. Murray, Safeguarded steplength algorithms
// for optimization using descent methods, 1974. These are the line searches of the solvers in this folder, and what
// minimises functions of one variable. The caller supplies one value after the other.
//
// A value becomes the best one or an end of the interval (keep). The next point is the minimum of a polynomial (fit),
// or a default_step where that can't be trusted (choose_step). It goes on like that until one of these holds (propose):
//
//     is_narrow      the interval is as short as points may lie apart
//     is_at_floor    all of it lies at steps of no interest; with values alone
//     may_end        the slope is small enough, or three values on an interval are equal, and the function is lower
//                    than at the start; but not next to the longest step with a higher point behind it
//
// Then the first of these that applies, where functions on an interval are done (close):
//
//     look_at_limit  next to the longest step that one may be taken, and a value is wanted there before the rest
//     is_at_floor    at_floor
//     falls_enough   by a fair part of what the slope at the start promises for such a step: found
//     no_decrease    the step is the shortest one already
//     else           a part of the step is tried: a half, a quarter, a sixteenth ...
//
// The searches of smooth/step_search.hpp have the same source; that header tells why there are both.
//
//     ValueMinimiser search;
//     search.limits = {...};
//     LineStatus status = search.start(first_step, f0, slope0);
//     while (status == LineStatus::wants_value) status = search.take(f(search.next()));
//     if (status == LineStatus::found) use search.best
//
// Lengths are measured from the start of the search. A value that isn't finite counts as a bad one.
#pragma once

#include <cmath>
#include <limits>

#include "xel/types.h"

namespace xel::optim {

// The codes that callers of the exported searches know.
enum class LineStatus : Integer {
    found = 0,
    wants_value = 1,
    refused = 2,      // no step is allowed, or the function rises at the start
    no_decrease = 3,  // worth the shortest step
    at_floor = 4,     // the minimum lies below the steps of interest
};

struct LineLimits {
    double relative = 0.0, absolute = 0.0;  // points nearer than relative * |x| + absolute count as one
    double eta = 0.0;                       // a slope of eta times the first one will do
    double longest = 0.0;                   // no step is longer
    // Steps up to it are of no interest; for searches without slopes.
    double floor = -std::numeric_limits<double>::infinity();
};

// What both searches remember. All points but the best one are offsets from it.
struct LineMinimiser {
    enum class Phase { start, search, at_limit, reduced };

    LineLimits limits{};
    Phase phase = Phase::start;
    // Whether the search is for a function of one variable, with the limits of the interval in place of floor and
    // longest. Points are then what they are, and 0 is one like any other.
    bool on_interval = false;

    double best = 0.0, f_best = 0.0;
    double offset = 0.0;  // of the point to evaluate next
    struct Point {
        double offset = 0.0, f = 0.0, slope = 0.0;
    } w;                       // the second best one
    double a = 0.0, b = 0.0;   // the interval that holds the minimum
    bool bracketed = false;    // b has been evaluated
    double f0 = 0.0;           // at the start
    double fit_end = 0.0;      // the last fit was trusted up to here
    double room = 0.0;         // as far as the longest step
    double step = 0.0;         // the last one, before it was made long enough,
    double before_last = 0.0;  // and the one that the next fit must halve
    double least_fall = 0.0;   // asked of a step, for its length
    double slope_bound = 0.0;  // a smaller slope will do
    double tolerance = 0.0;    // at the best point
    double end = 0.0;          // where the search ended,
    double reduction = 0.0;    // and the part of that which is tried next if the fall is too small

    double next() const { return best + offset; }

protected:
    // The minimum of a polynomial lies at p / q, and is trusted if that is less than half of limit.
    struct Fit {
        double p = 0.0, q = 0.0, limit = 0.0;
    };
    struct Default {
        double step;
        bool bounds_fit = false;
    };

    double spacing(double x) const { return limits.relative * std::fabs(x) + limits.absolute; }
    double middle() const { return 0.5 * (a + b); }

    bool begin(double first_step, double f, double slope);
    void advance(double f);
    bool is_narrow() const { return 0.5 * std::fabs(middle()) <= tolerance - 0.25 * (b - a); }
    bool is_at_floor() const { return best + b <= limits.floor; }
    bool may_end(bool is_flat) const;
    bool falls_enough(double f) const { return f0 - f > least_fall * best; }
    Fit tried(double p, double q);
    bool choose_step(const Fit& fit, const Default& otherwise);
    LineStatus ask(double next_offset);

    // Ends the search at the best point, or at the longest step next to it.
    LineStatus close(bool falls_to_limit);
    LineStatus look_at_limit(double f, bool falls_to_limit);
    LineStatus go_on_closing(double f, bool falls_to_limit);
    LineStatus judge(double f);
};

// Minimises from values alone, by parabolas.
struct ValueMinimiser : LineMinimiser {
    double slope0 = 0.0;
    Point v;  // the third best one
    bool has_three = false;
    double f_a = 0.0;  // recorded for the lower end

    LineStatus start(double first_step, double f, double slope);
    LineStatus take(double f);

    // Starts from low + 2h and high - 2h with their values, where h is a fifth of the interval. next() is the third
    // point.
    void start_on_interval(double low, double high, double h, double f1, double f2);

private:
    void keep(double f);
    LineStatus propose();
    Fit fit();
    Default default_step() const;
    LineStatus place();
    bool falls_to_limit() const { return room < 0.0 && w.offset < 0.0 && v.offset < 0.0; }
};

// Minimises from values and slopes, by cubics.
struct SlopeMinimiser : LineMinimiser {
    double slope_best = 0.0;

    LineStatus start(double first_step, double f, double slope);
    LineStatus take(double f, double slope);

    // Starts from the middle of an interval. next() is the second point.
    void start_on_interval(double low, double high, double f, double slope);

private:
    void keep(double f, double slope);
    LineStatus propose();
    Fit fit();
    Default default_step() const;
    LineStatus place();
    bool falls_to_limit() const { return room < 0.0 && slope_best < 0.0; }
};

}  // namespace xel::optim
