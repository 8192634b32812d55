// g01dbc: approximate normal scores.
#include "frame/report.hpp"
#include "stats/basic/normal_scores.hpp"
#include "xel/g01.h"

// Fills nscore with approximate scores for n of at least 1, needing no work storage.
void g01dbc(Integer n, double nscore[], XelError* fail)
{
    const xel::Report report("g01dbc", fail);
    if (!report.at_least("n", n, 1)) return;
    xel::stats::approximate_normal_scores(n, nscore);
    report.success();
}
