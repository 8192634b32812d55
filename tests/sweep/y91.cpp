/*
 * Makes a single call in which the work array has lenw elements and the same value is passed as
 * its length, so the two must change together.
 */
#include "xel/y91.h"

#include "sweep/sweep.hpp"

SWEEP("y91")
{
    const Integer n = order(), nclin = 3, lenw = 5 * n + 4 * 1 + 2 + 1;
    const auto setting = unjudged(2.0);  // a NaN is replaced by the default
    CALL(y91nfz, nullptr, 3, out(), trusted(0), trusted(n), trusted(n), extent(n), extent(nclin), 1, 2, 1, 0,
         list(1, 2, 3, 0, 0, 0), setting, setting, setting, setting, setting, setting, setting, setting, setting,
         setting, out(nclin * n), out(nclin), out(n + nclin), out(n + nclin), out(n), out(n + nclin), out(n * n),
         out(n), work(lenw), extent(lenw));
}
