/*
 * Offers the sweep sound calls of the analysis of variance functions: block, row and column, and
 * factorial designs, intervals for differences of means, and dummy variables. Twelve observations
 * run through the designs, and the treatment lists are laid out to fit them.
 */
#include "xel/g04.h"

#include "sweep/sweep.hpp"

SWEEP("g04")
{
    // Cut into four serial blocks of three, incomplete starts 1 2 2, 3 3 1, so no block holds all
    // three treatments, while each block of complete does. Both use each treatment four times.
    const auto incomplete = list(1, 2, 2, 3, 3, 1, 1, 2, 2, 3, 3, 1),
               complete = list(1, 2, 3, 1, 2, 3, 1, 2, 3, 1, 2, 3);
    for (const auto& treatment : {incomplete, complete}) {
        for (const Xel_BlockLayout layout : {Xel_NoBlocks, Xel_SerialBlocks, Xel_ParallelBlocks})
            CALL(g04bbc, extent(12), numbers(12), layout, trusted(4), extent(3), treatment, out(), out(4), out(3),
                 out(20), out(9), extent(3), out(3), out(12), out(3), unjudged(1e-6), 1);
    }
    CALL(g04bcc, extent(1), extent(4), extent(3), numbers(12), extent(3), list(1, 2, 3, 2, 3, 1, 3, 1, 2, 1, 2, 3),
         out(), out(3), out(30), out(9), extent(3), out(3), out(1), out(4), out(3), out(12), out(3), unjudged(1e-6), 1);
    for (const Xel_IntervalMethod method :
         {Xel_TukeyInterval, Xel_BonferroniInterval, Xel_DunnInterval, Xel_FisherInterval, Xel_ScheffeInterval})
        CALL(g04dbc, method, extent(3), numbers(3), 6.0, numbers(9), extent(3), 0.95, out(3), out(3), out(3));
    // Factors with 2 and 3 levels in 2 blocks account for the 2 * 3 * 2 = 12 observations.
    CALL(g04cac, extent(12), numbers(12), extent(2), list(2, 3), 2, 2, 0, out(), returned<double>(), returned<double>(),
         out(), returned<double>(), returned<Integer>(), returned<double>(), returned<double>(), out(12));
    CALL(g04czc, returned<double>(), returned<double>(), returned<double>(), returned<Integer>(), returned<double>(),
         returned<double>());
    for (const Xel_DummyType type : {Xel_Poly, Xel_Helmert, Xel_FirstLevel, Xel_LastLevel, Xel_AllLevels})
        CALL(g04eac, type, extent(12), extent(3), complete, out(36), extent(3), numbers(3), out(3));
}
