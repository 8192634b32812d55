// The search for a zero of a function between two points where its signs differ: secant and rational steps with
// bisection. The caller supplies one value of the function after the other.
#pragma once

#include <cstring>

#include "xel/types.h"

namespace xel::roots {

// What the search expects next, in the codes by which callers know it.
enum class Resume : Integer {
    ended = 0,
    start = 1,                  // x and y are the two points
    start_with_values = -1,     // and f is known there: f(x) in fx, f(y) in the state's c
    with_value_at_x = 2,        // f at the first point
    with_value_at_y = 3,        // f at the second point
    with_value_at_iterate = 4,  // f at the point proposed last
};
constexpr bool is_request(Integer ind) { return ind != 0 && ind >= -1 && ind <= 4; }

// How a search ended.
enum class Bracketing { found, same_signs, probable_pole, no_improvement };

struct ZeroTolerance {
    enum Kind : Integer { mixed, absolute, relative };
    double xtol;
    Kind kind;

    // What the tolerance counts in, for a zero near x.
    double unit(double x) const;
};

// All that the search remembers, in the order in which callers keep it: as an array of 17 doubles.
struct BracketingSearch {
    double c, fc;               // the end of the bracket opposite b
    double b, fb;               // the approximation: the end with the smaller |f|
    double a, fa;               // what b was before the last step
    double d, fd;               // what a was before the last step
    double slope_db, slope_da;  // divided differences of the last rational step
    double step;                // the last step
    double half_width;          // (c - b) / 2
    double root_of_precision;
    double negligible;    // a numerator of an interpolation up to this counts as zero
    double scale;         // the larger |f| of the two points at the start
    double pole;          // -1 after two values in succession far beyond the scale, 1 after one, else 0
    double steps_with_c;  // successive steps that left c where it was

    // Takes f(x) and proposes the next point in x, where resume says what the next call will bring. When resume comes
    // back as ended, x is the zero and y the other end of its bracket, or the outcome says why not.
    Bracketing advance(Resume& resume, const ZeroTolerance& tolerance, double& x, double& y, double& fx);

private:
    Bracketing propose(Resume& resume, const ZeroTolerance& tolerance, double& x, double& y);
    bool can_be_halved(double unit) const;
    void choose_step(double shortest);
    void restart_bracket();
    void watch_for_pole();
};
static_assert(sizeof(BracketingSearch) == 17 * sizeof(double));

// Continues a search for one call from outside, where the state is an array of the caller's.
inline Bracketing continue_search(double state[17], Integer* ind, const ZeroTolerance& tolerance, double* x, double* y,
                                  double* fx)
{
    BracketingSearch search;
    std::memcpy(&search, state, sizeof search);
    Resume resume{*ind};
    const Bracketing outcome = search.advance(resume, tolerance, *x, *y, *fx);
    *ind = static_cast<Integer>(resume);
    std::memcpy(state, &search, sizeof search);
    return outcome;
}

}  // namespace xel::roots
