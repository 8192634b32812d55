// g01dhc: ranks and the scores that follow from them.
#include "frame/number_sort.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/normal_scores.hpp"
#include "stats/basic/rank_scores.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Turns data into ranks or scores in three steps: sort the indices, score the sorted positions,
// then hand those scores back to the original places while settling ties.
void g01dhc(Xel_Scores scores, Xel_Ties ties, Integer n, const double x[], double rscore[], XelError* fail)
{
    const xel::Report report("g01dhc", fail);
    if (!report.at_least("n", n, 1) ||
        !report.one_of("ties", ties,
                       {Xel_AverageTies, Xel_LowestTies, Xel_HighestTies, Xel_RandomTies, Xel_IgnoreTies}) ||
        !report.one_of(
            "scores", scores,
            {Xel_RankScores, Xel_NormalScores, Xel_BlomScores, Xel_TukeyScores, Xel_WaerdenScores, Xel_SavageScores}))
        return;
    Integer* order;
    double *by_position, *grid;
    // Only exact normal scores need the grid; the other kinds ask for a length of 0.
    const xel::WorkArrays memory(xel::array(order, n), xel::array(by_position, n),
                                 xel::array(grid, scores == Xel_NormalScores ? NormalScores::grid_size(n) : 0));
    if (!memory) return report.out_of_memory();
    // x itself stays in place; order links sorted positions to its elements, so it must be ready
    // before scores are assigned.
    xel::sort_number_indices(order, n, x);
    position_scores(scores, n, grid, by_position);
    assign_scores(ties, n, x, order, by_position, rscore);
    report.success();
}
