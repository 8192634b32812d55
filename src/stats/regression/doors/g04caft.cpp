// g04caf_: the analysis of variance of a complete factorial experiment in arrays of the caller's.
#include <algorithm>
#include <cstdint>

#include "stats/regression/factorial_design.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

// Does the work of g04cac in arrays that the caller has already sized, and prints no messages. The
// value of ifail is set ahead of each group of checks, so a bare return leaves the right code
// behind: 1 for a bad number, 2 for levels, blocks or array lengths that do not fit. The workspace
// iwk comes without a length; g04cac gives the same calls 3 * nfac + combinations elements.
void g04caf_(Integer n, const double y[], Integer nfac, const Integer lfac[], Integer nblock, Integer inter,
             Integer irdf, Integer maxrows, double anova[], Integer* tabrows, double means[], Integer maxmeans,
             double effects[], Integer meanend[], double sediff[], double blockmean[], double resid[], Integer iwk[],
             Integer* ifail)
{
    *ifail = 1;
    if (n < 4 || nfac < 1 || nblock < 0 || inter < 0 || inter > nfac || irdf < 0) return;
    *ifail = 2;
    const Integer blocks = std::max<Integer>(nblock, 1);
    if (std::any_of(lfac, lfac + nfac, [](Integer levels) { return levels < 2; }) || n % blocks != 0) return;
    const std::int64_t combinations = count_combinations(nfac, lfac, n);
    if (combinations > n || n / blocks % combinations != 0) return;
    const FactorialDesign design{n, y, nfac, lfac, blocks, static_cast<Integer>(combinations), inter};
    const TermCount count = count_terms(design, iwk);
    const std::int64_t rows = count.terms + 3;
    *tabrows = static_cast<Integer>(std::min<std::int64_t>(rows, INT32_MAX));
    // The number of rows needed is already in tabrows, so a caller can enlarge its arrays and call
    // again.
    if (rows > maxrows) return;
    if (count.cells > maxmeans) {
        // The number of cells needed is passed back through the first element of meanend, held to
        // INT32_MAX so that it fits.
        meanend[0] = static_cast<Integer>(std::min<std::int64_t>(count.cells, INT32_MAX));
        return;
    }

    // The caller's table may hold old numbers, whereas g04cac starts from an array allocated as
    // zeros.
    std::fill_n(anova, 5 * rows, 0.0);
    const FactorialOutcome outcome = analyse_factorial(
        design, irdf,
        {anova, static_cast<std::ptrdiff_t>(count.terms), means, effects, meanend, sediff, blockmean, resid}, iwk);
    *ifail = outcome == FactorialOutcome::complete ? 0 : outcome == FactorialOutcome::constant ? 3 : 4;
}
