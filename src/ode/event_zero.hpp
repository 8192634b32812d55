// The search for a zero of one event function, which need not have opposite signs at the two ends. The caller supplies
// the values.
//
// Between values of opposite signs it takes secant steps, guarded by halving (after T. J. Dekker, Finding a zero by
// means of successive linear interpolation, 1969). As long as all values have one sign it keeps the smaller ones and
// halves the interval towards them: so it comes to a zero of even multiplicity as well. After each value, in this
// order:
//
//   grows_without_end   |f| grows, as it does towards a pole: singular
//   has_stalled         one sign so far, and |f| no longer shrinks: none
//   is_narrow           the interval is within the tolerance, and converge tells what is there:
//                         opposite signs: crossing, but singular where |f| is larger than it was at both ends;
//                         one sign: touching where |f| has fallen far enough, else none
//   f = 0               exact
//   most_values         abandoned
//   else                the next point: a secant step, or half of the interval
#pragma once

#include "xel/d02.h"

namespace xel::ode {

// How the search stands, in the codes that callers keep.
enum class EventZero : Integer {
    wanted = -1,  // the value at c
    start = 0,
    crossing = 1,  // the function changes its sign at c
    exact = 2,     // the function is 0 at c
    touching = 3,  // the function comes down to zero without a change of sign
    none = 4,
    singular = 5,   // the function changes its sign where it is large
    abandoned = 6,  // after 500 values
};

// b and c are the ends, c the better one; with wanted, c is the next point, and fc takes the value there.
struct EventInterval {
    double &b, &fb, &c, &fc;
};

// The ends count as one point when they are within relative * |c| + absolute.
struct EventTolerance {
    double relative, absolute;
};

EventZero advance(const EventInterval& at, const EventTolerance& tolerance, EventZero before, Xel_Adams_Zero& search);

}  // namespace xel::ode
