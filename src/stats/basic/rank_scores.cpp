/*
 * Turns positions in a sorted sample into scores and hands them to the observations.
 * position_scores() fills the table by position, then assign_scores() settles ties and writes it
 * out through order, which must already sort x.
 */
#include "stats/basic/rank_scores.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "random/shuffle.hpp"
#include "stats/basic/normal.hpp"
#include "stats/basic/normal_scores.hpp"

namespace xel::stats {

double position_score(Xel_Scores kind, Integer i, Integer n)
{
    if (kind == Xel_RankScores) return i;
    // The deviate of a share of the distribution that leaves shift out at either end.
    const double shift = kind == Xel_BlomScores ? 3.0 / 8.0 : kind == Xel_TukeyScores ? 1.0 / 3.0 : 0.0;
    // Blom's score for i = 1 and n = 4 is the deviate of 0.625 / 4.25 = 0.147.
    return normal_deviate((i - shift) / (n + 1.0 - 2.0 * shift));
}

void position_scores(Xel_Scores kind, Integer n, double grid[], double scores[])
{
    if (kind == Xel_NormalScores) {
        normal_scores(n, grid, scores);
        return;
    }
    // Savage scores are running sums: 1/3, 5/6 and 11/6 for n = 3.
    for (Integer i = 0; i < n; ++i)
        scores[i] =
            kind == Xel_SavageScores ? (i > 0 ? scores[i - 1] : 0.0) + 1.0 / (n - i) : position_score(kind, i + 1, n);
}

void share_scores(Xel_Ties ties, double* first, double* last)
{
    double shared = ties == Xel_LowestTies ? *first : last[-1];
    if (ties == Xel_AverageTies) shared = std::accumulate(first, last, 0.0) / static_cast<double>(last - first);
    std::fill(first, last, shared);
}

void assign_scores(Xel_Ties ties, Integer n, const double x[], Integer order[], double by_position[], double scores[])
{
    if (ties != Xel_IgnoreTies)
        for_each_tie(n, x, order, 0, [&](Integer first, Integer last) {
            // Random ties change the order and leave the scores alone; the other kinds do the
            // reverse.
            if (ties == Xel_RandomTies) random::shuffle(random::this_thread_generator(), order + first, last - first);
            else share_scores(ties, by_position + first, by_position + last);
        });
    for (Integer k = 0; k < n; ++k) scores[order[k]] = std::isnan(x[order[k]]) ? NAN : by_position[k];
}

}  // namespace xel::stats
