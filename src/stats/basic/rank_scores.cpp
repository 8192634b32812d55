#include "stats/basic/rank_scores.hpp"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "random/shuffle.hpp"
#include "stats/basic/normal.hpp"
#include "stats/basic/normal_scores.hpp"

namespace xel::stats {

void position_scores(Xel_Scores kind, Integer n, double grid[], double scores[])
{
    // The deviate of a share of the distribution that leaves shift out at either end.
    const auto deviates = [&](double shift) {
        for (Integer i = 0; i < n; ++i) scores[i] = normal_deviate((i + 1.0 - shift) / (n + 1.0 - 2.0 * shift));
    };
    switch (kind) {
        case Xel_NormalScores:
            normal_scores(n, grid, scores);
            break;
        case Xel_BlomScores:
            deviates(3.0 / 8.0);
            break;
        case Xel_TukeyScores:
            deviates(1.0 / 3.0);
            break;
        case Xel_WaerdenScores:
            deviates(0.0);
            break;
        case Xel_SavageScores:
            for (Integer i = 0; i < n; ++i) scores[i] = (i > 0 ? scores[i - 1] : 0.0) + 1.0 / (n - i);
            break;
        default:
            std::iota(scores, scores + n, 1.0);
    }
}

void assign_scores(Xel_Ties ties, Integer n, const double x[], Integer order[], double by_position[], double scores[])
{
    for (Integer first = 0, last; first < n; first = last) {
        last = first + 1;
        while (last < n && x[order[last]] == x[order[first]]) ++last;
        double *const from = by_position + first, *const to = by_position + last;
        const Integer length = last - first;
        if (length == 1) continue;
        if (ties == Xel_AverageTies) std::fill(from, to, std::accumulate(from, to, 0.0) / length);
        else if (ties == Xel_LowestTies) std::fill(from, to, *from);
        else if (ties == Xel_HighestTies) std::fill(from, to, to[-1]);
        else if (ties == Xel_RandomTies) random::shuffle(random::this_thread_generator(), order + first, length);
    }
    for (Integer k = 0; k < n; ++k) scores[order[k]] = std::isnan(x[order[k]]) ? NAN : by_position[k];
}

}  // namespace xel::stats
