// Scores that depend only on the ranks of observations.
#pragma once

#include "xel/types.h"

namespace xel::stats {

// The scores of the positions 1 to n in a sorted sample. grid is for Xel_NormalScores only, see normal_scores().
void position_scores(Xel_Scores kind, Integer n, double grid[], double scores[]);

// The score of position i alone; not for Xel_NormalScores and Xel_SavageScores.
double position_score(Xel_Scores kind, Integer i, Integer n);

// Calls body(first, last) for the positions first to last - 1 of each group of equal observations. order[k] is the
// number of the one that comes k-th, and they are numbered from origin.
template <class Body>
void for_each_tie(Integer n, const double x[], const Integer order[], Integer origin, Body body)
{
    const auto value = [&](Integer k) { return x[order[k] - origin]; };
    for (Integer first = 0, last; first < n; first = last) {
        last = first + 1;
        while (last < n && value(last) == value(first)) ++last;
        if (last - first > 1) body(first, last);
    }
}

// Makes the scores of a group of equal observations their mean (Xel_AverageTies), or the first or the last one of them.
void share_scores(Xel_Ties ties, double* first, double* last);

// Moves the scores of the positions to the observations x, of which order[k], from 0, comes k-th. Both may change
// where observations are equal. A NaN has no rank, and the score NaN.
void assign_scores(Xel_Ties ties, Integer n, const double x[], Integer order[], double by_position[], double scores[]);

}  // namespace xel::stats
