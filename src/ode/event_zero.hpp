// The search for a zero of one event function, which need not have opposite signs at the two ends: a zero of even
// multiplicity is found as well, and a pole is told from a zero. The caller supplies the values.
#pragma once

#include "xel/d02.h"

namespace xel::ode {

// How the search stands, in the codes that callers keep.
enum class EventZero : Integer {
    wanted = -1,  // the value at c
    start = 0,
    crossing = 1,  // the function changes its sign at c
    exact = 2,     // it is 0 there
    touching = 3,  // it comes down to zero without a change of sign
    none = 4,
    singular = 5,   // it changes its sign where it is large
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
