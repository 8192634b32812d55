/*
 * Calls the g01 functions for summaries, scores, distributions and their inverses with fixed
 * parameters, and with samples sized by order() where a sample is needed. Loops cover both tails,
 * several kinds of scores and several sizes, and each result goes to an array or single place made
 * for that call.
 */
#include "xel/g01.h"

#include "sweep/sweep.hpp"

SWEEP("g01")
{
    const Integer n = order();
    CALL(g01aac, extent(n), numbers(n), numbers(n), out(), out(), out(), out(), out(), out(), out(), out());
    CALL(g01alc, extent(9), numbers(9), out(5));
    // Classes outnumber the boundaries between them by one: three boundaries make four classes,
    // and in the next call one makes two. With computed boundaries, the third call passes room for
    // three instead of values.
    CALL(g01aec, extent(n), numbers(n), extent(4), Xel_ClassBoundaryUser, list(1.2, 1.5, 1.8), out(4), out(), out());
    CALL(g01aec, extent(n), numbers(n), extent(2), Xel_ClassBoundaryUser, list(1.5), out(2), out(), out());
    CALL(g01aec, extent(n), numbers(n), extent(4), Xel_ClassBoundaryComp, out(3), out(4), out(), out());

    CALL(g01dac, extent(n), out(n), 1e-9, work());
    CALL(g01dbc, extent(n), out(n));
    for (const Xel_Scores scores : {Xel_RankScores, Xel_NormalScores, Xel_BlomScores, Xel_SavageScores})
        CALL(g01dhc, scores, Xel_AverageTies, extent(n), numbers(n), out(n));
    // The list is in ascending order and has eight values, enough for the largest size; smaller
    // sizes use its beginning.
    for (const Integer size : {3, 5, 8})
        CALL(g01ddc, extent(size), list(1, 2, 2.5, 3, 5, 6, 7, 9), TRUE, out(8), out(), out());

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
    CALL(g01bcc, 2.5, 3);
    CALL(g01cec, 0.3);
    CALL(g01fcc, 0.3, 3.5);
    CALL(g01fdc, 0.3, 3.5, 5.5);
    CALL(g01fec, 0.3, 3.5, 0.5, tol);
    CALL(g01ffc, 0.3, 3.5, 0.5, tol);

    CALL(g01bjc, 9, 0.3, 4, out(), out(), out());
    CALL(g01bkc, 2.5, 4, out(), out(), out());
    CALL(g01blc, 9, 4, 5, 2, out(), out(), out());

    CALL(g01gbc, 0.7, 3.5, 1.5, tol, 100);
    CALL(g01gcc, 2.5, 3.5, 1.5, tol, 100);
    CALL(g01gdc, 0.7, 3.5, 5.5, 1.5, tol, 100);
    CALL(g01gec, 0.3, 3.5, 0.5, 1.5, tol, 100);

    CALL(g01hac, 0.7, -0.2, 0.4);
    // The arrays are made for four variables, and fewer use the leading part. The stride of the
    // matrix therefore stays 4 whatever the number of variables.
    for (const Integer variables : {2, 3, 4})
        CALL(g01hbc, Xel_Central, extent(variables), list(-1, -1, -1, -1), list(1, 1, 1, 1), numbers(4), definite(4),
             extent(4), 1e-2, 100);
}
