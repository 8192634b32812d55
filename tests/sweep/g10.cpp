/*
 * Offers the sweep sound calls of the smoothing functions: cubic splines, reordering of tied data,
 * kernel density and running medians. All of them work on twelve points.
 */
#include "xel/g10.h"

#include "sweep/sweep.hpp"

SWEEP("g10")
{
    const Integer n = 12;
    std::vector<double> x;
    // Uneven but strictly increasing, as a spline's abscissae must be: 0, 1.1, 2.2, 3, 4.1 and so
    // on, never less than 0.8 apart.
    for (Integer i = 0; i < n; ++i) x.push_back(i + 0.1 * (i % 3));
    const auto wave = list(0, 5, 8, 10, 9, 6, 1, -4, -7, -10, -9, -7);
    // Twelve points leave eleven intervals with three coefficients each, hence 3 * n - 3 = 33.
    for (const Xel_SmoothFitMode mode : {Xel_SmoothFitPartial, Xel_SmoothFitFull})
        CALL(g10abc, mode, extent(n), x, numbers(n), numbers(n), 2.0, out(n), out(3 * n - 3), out(), out(), out(n),
             out(n), work(9 * n + 13));
    for (const Xel_SmoothParamMethod method : {Xel_SmoothParamCV, Xel_SmoothParamGCV, Xel_Smooth_Param_DF})
        CALL(g10acc, method, extent(n), x, wave, numbers(n), out(n), out(3 * n - 3), out(), out(), out(n), out(n), 5.0,
             out(), 1000.0, unjudged(1e-6), 60);
    for (const bool weighted : {false, true}) {
        const auto ties = list(3, 1, 2, 3, 3, 2, 5, 4, 1, 6, 7, 7);
        // Two lines are needed because nullptr and numbers(n) differ in type, so that no
        // conditional expression could choose between them.
        if (weighted) CALL(g10zac, extent(n), ties, numbers(n), numbers(n), out(), out(n), out(n), out(n), out());
        else CALL(g10zac, extent(n), ties, numbers(n), nullptr, out(), out(n), out(n), out(n), out());
    }
    CALL(g10bac, extent(n), numbers(n), 0.3, -1.0, 4.0, extent(32), out(32), out(32));
    for (const Xel_SmootherKind smoother : {Xel_4253H, Xel_3RSSH})
        CALL(g10cac, smoother, extent(n), numbers(n), out(n), out(n));
}
