// Scores that depend only on the ranks of observations.
#pragma once

#include "xel/types.h"

namespace xel::stats {

// The scores of the positions 1 to n in a sorted sample. grid is for Xel_NormalScores only, see normal_scores().
void position_scores(Xel_Scores kind, Integer n, double grid[], double scores[]);

// Moves the scores of the positions to the observations x, of which order[k], from 0, comes k-th. Both may change
// where observations are equal. A NaN has no rank, and the score NaN.
void assign_scores(Xel_Ties ties, Integer n, const double x[], Integer order[], double by_position[], double scores[]);

}  // namespace xel::stats
