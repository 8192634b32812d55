#include "xel/g01.h"

#include "sweep/sweep.hpp"

SWEEP("g01")
{
    for (const Xel_TailProbability tail : {Xel_LowerTail, Xel_UpperTail}) {
        CALL(g01eac, tail, 0.7);
        CALL(g01ebc, tail, 0.7, 3.5);
        CALL(g01ecc, tail, 2.5, 3.5);
        CALL(g01edc, tail, 0.7, 3.5, 5.5);
        CALL(g01efc, tail, 0.7, 3.5, 0.5);
        CALL(g01fac, tail, 0.3);
        for (const double df : {1.5, 8.0}) CALL(g01fbc, tail, 0.3, df);
    }
    // What a tolerance out of range stands for is documented.
    const auto tol = unjudged(1e-9);
    CALL(g01eec, 0.3, 3.5, 0.5, tol, out(), out(), out());
    CALL(g01cec, 0.3);
    CALL(g01fcc, 0.3, 3.5);
    CALL(g01fdc, 0.3, 3.5, 5.5);
    CALL(g01fec, 0.3, 3.5, 0.5, tol);
    CALL(g01ffc, 0.3, 3.5, 0.5, tol);

    CALL(g01gbc, 0.7, 3.5, 1.5, tol, 100);
    CALL(g01gcc, 2.5, 3.5, 1.5, tol, 100);
    CALL(g01gdc, 0.7, 3.5, 5.5, 1.5, tol, 100);
    CALL(g01gec, 0.3, 3.5, 0.5, 1.5, tol, 100);

    CALL(g01hac, 0.7, -0.2, 0.4);
    for (const Integer n : {2, 3, 4})
        CALL(g01hbc, Xel_Central, extent(n), list(-1, -1, -1, -1), list(1, 1, 1, 1), numbers(4), definite(4), extent(4),
             1e-2, 100);
}
