/*
 * Offers the sweep sound calls of the survival analysis functions, a Kaplan-Meier estimate and a
 * Cox regression, on twelve observations.
 */
#include "xel/g12.h"

#include <cmath>

#include "sweep/sweep.hpp"

SWEEP("g12")
{
    const Integer n = 12;
    // The ninth observation has stratum 0 and so belongs to neither of the two strata.
    const auto failed = list(0, 0, 1, 0, 1, 0, 0, 0, 1, 0, 0, 0), strata = list(1, 2, 1, 2, 1, 2, 1, 2, 0, 1, 2, 1);
    CALL(g12aac, extent(n), numbers(n), failed, list(1, 2, 1, 1, 1, 3, 1, 1, 1, 1, 1, 1), out(), out(n), out(n),
         out(n));
    CALL(g12bac, extent(n), extent(2), 2, general(n, 2), extent(2), list(1, 1), 2, numbers(n), failed, numbers(n),
         strata, out(), list(0, 0), out(2), work(2), out(3), out(n), out(), out(n), out(2 * n), extent(2), extent(n),
         unjudged(1e-9), 30, 0, nullptr);
}
