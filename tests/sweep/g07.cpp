/*
 * Offers the sweep sound calls of the estimation functions: confidence intervals for two means,
 * and robust estimates of location and scale from a single sample.
 */
#include "xel/g07.h"

#include "sweep/sweep.hpp"

SWEEP("g07")
{
    const Integer n = order();
    for (const Xel_PopVar variances : {Xel_PopVarEqual, Xel_PopVarNotEqual})
        CALL(g07cac, Xel_TwoTail, variances, 12, 15, 3.5, 2.5, 1.5, 0.5, 0.95, out(), out(), out(), out(), out());
    CALL(g07dac, extent(n), numbers(n), out(n), out(), out(), out());
    // Any start will do that leads to the same end.
    const auto start = [](double x) { return unjudged(list(x)); };
    // The constants 1.5, 3.0 and 4.5 ascend, as Hampel's piecewise function needs.
    for (const Xel_PsiFun psi : {Xel_HuberFun, Xel_HampelFun, Xel_AndrewFun})
        CALL(g07dbc, Xel_SigmaSimul, extent(n), numbers(n), psi, 1.5, 1.5, 3.0, 4.5, 1.5, start(1.5), start(0.5), 200,
             1e-9, out(n), work(), work(n));
    CALL(g07ddc, extent(n), numbers(n), 0.1, out(), out(), out(), out(), out(), out(n));
}
