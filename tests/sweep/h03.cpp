/*
 * Offers the sweep a transportation problem in which order() sources of 1.0 each exactly meet as
 * many demands of 1.0.
 */
#include "xel/h03.h"

#include "sweep/sweep.hpp"

SWEEP("h03")
{
    const Integer n = order();
    const std::vector<double> amounts(n, 1.0);
    CALL(h03abc, general(n, n), extent(n), amounts, extent(n), amounts, extent(n), 1000, out(), work(2 * n),
         out(2 * n - 1), out(2 * n - 1), out(), out(2 * n - 1));
}
