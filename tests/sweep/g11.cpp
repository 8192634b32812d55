/*
 * Offers the sweep sound calls of the contingency table functions: a chi-square analysis of given
 * counts, and the tabulation of observations by two factors.
 */
#include "xel/g11.h"

#include "sweep/sweep.hpp"

SWEEP("g11")
{
    CALL(g11aac, extent(2), extent(3), list(5, 7, 9, 8, 6, 4), extent(3), out(6), out(6), out(), out(), out(), out());
    CALL(g11aac, extent(2), extent(2), list(5, 7, 9, 8), extent(2), out(4), out(4), out(), out(), out(), out());
    // The same table with ten times the counts, which raises the total from 29 to 290.
    CALL(g11aac, extent(2), extent(2), list(50, 70, 90, 80), extent(2), out(4), out(4), out(), out(), out(), out());

    // Twelve rows of two factors: the six pairs from (1, 1) to (2, 3) each occur twice, so no cell
    // of the 2 by 3 table stays empty.
    const auto factor = list(1, 1, 1, 2, 1, 3, 2, 1, 2, 2, 2, 3, 1, 1, 1, 2, 1, 3, 2, 1, 2, 2, 2, 3);
    for (const Xel_TableStats stat : {Xel_TableStatsNObs, Xel_TableStatsTotal, Xel_TableStatsAv, Xel_TableStatsVar,
                                      Xel_TableStatsLarge, Xel_TableStatsSmall})
        for (const Xel_WeightMode weight : {Xel_NoWeights, Xel_Weights, Xel_Weightsvar})
            CALL(g11bac, stat, Xel_TableUpdateI, weight, extent(12), extent(2), list(1, 1), list(2, 3), factor,
                 extent(2), numbers(12), numbers(12), out(6), extent(6), out(), out(), out(2), out(6), work(12));
    // The percentile, 40, is found both without weights and with them.
    for (const Xel_TabulateVar type : {Xel_TabulateVarDiscr, Xel_TabulateVarCont}) {
        CALL(g11bbc, type, extent(12), extent(2), list(1, 1), list(2, 3), factor, extent(2), 40.0, numbers(12), nullptr,
             out(6), extent(6), out(), out(), out(2), out(6));
        CALL(g11bbc, type, extent(12), extent(2), list(1, 1), list(2, 3), factor, extent(2), 40.0, numbers(12),
             numbers(12), out(6), extent(6), out(), out(), out(2), out(6));
    }
}
