/*
 * Puts four functions of c02 through the sweep, each with the numbers 1, -2, 0.3, 0.7.
 */
#include "xel/c02.h"

#include "sweep/sweep.hpp"

SWEEP("c02")
{
    CALL(c02afc, extent(3), list(1, -2, 0.3, 0.7), TRUE, out(3));
    CALL(c02agc, extent(3), list(1, -2, 0.3, 0.7), TRUE, out(6));
    CALL(c02akc, 1.0, -2.0, 0.3, 0.7, out(3), out(3), work(3));
    CALL(c02alc, 1.0, -2.0, 0.3, 0.7, 0.2, out(4), out(4), work(4));
}
