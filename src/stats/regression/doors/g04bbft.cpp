// g04bbf: the analysis of variance of a design in blocks.
#include <cstdlib>

#include "stats/regression/designed_experiment.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

// Does the analysis of g04bbc for callers that want a number in ifail instead of an error report.
void g04bbf(Integer n, const double y[], Integer iblock, Integer nt, const Integer it[], double* grandmean,
            double blockmean[], double treatmean[], double anova[], Integer tdt, double c[], Integer tdc,
            Integer reps[], double resid[], double effic[], double tol, Integer irdf, double[], Integer* ifail)
{
    // The sign of iblock carries the layout: -3 means three interleaved blocks, while -1, 0 and 1
    // mean none.
    const std::ptrdiff_t blocks = std::abs(std::ptrdiff_t{iblock});
    const bool blocked = blocks > 1;
    *ifail = 1;
    // ifail is set ahead of each test, so a plain return reports it.
    if (n < 2 || nt < 1 || (nt == 1 && !blocked) || tdt < 5 || tdc < nt || !(tol >= 0.0) || irdf < 0) return;
    *ifail = 2;
    if (blocked && n % blocks != 0) return;
    *ifail = 3;
    for (Integer i = 0; i < n && nt > 1; ++i)
        if (it[i] < 1 || it[i] > nt) return;

    const Blocking blocking{1, blocks, blocked ? n / blocks : n, iblock < 0, 1.0, blockmean};
    const Integer row = 0;
    const DesignOutcome outcome =
        analyse_design({n, y, nt, it, {&blocking, blocked ? 1u : 0u}, &row, tol == 0.0 ? 1e-5 : tol, true, irdf},
                       {grandmean, treatmean, {anova, tdt}, 1, {c, tdc}, reps, resid, effic});
    // Indexed by the outcome's number, so the entries must follow the order of DesignOutcome's
    // enumerators.
    constexpr Integer codes[] = {0, 8, 3, 4, 5, 5, 6, 7, 9};
    *ifail = codes[static_cast<int>(outcome)];
}
