// g01dac: normal scores.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/normal_scores.hpp"
#include "xel/g01.h"

// Computes normal scores on a temporary grid and returns an estimate of their error.
void g01dac(Integer n, double nscore[], double etol, double* errest, XelError* fail)
{
    const xel::Report report("g01dac", fail);
    if (!report.at_least("n", n, 1) || !report.above("etol", etol, 0.0, "0.0")) return;
    const xel::Workspace<double> grid(xel::stats::NormalScores::grid_size(n));
    if (!grid) return report.out_of_memory();
    *errest = xel::stats::normal_scores(n, grid, nscore);
    // The tolerance is only compared afterwards, so the scores and the estimate are delivered even
    // when it is exceeded.
    if (*errest > etol) report.error<XE_NORMAL_SCORE_EST>(etol, *errest);
    else report.success();
}
