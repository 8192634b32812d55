// g11aac: a test of independence for a two-way table of counts.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "stats/basic/counts.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g11.h"

using namespace xel::stats;

namespace {

// The probability of the exact test: twice the smaller tail.
double exact_probability(const FourCells& cells)
{
    // The probability of the observed table itself is added to the upper tail only. Doubling can
    // pass 1, hence the cap: tails of 0.6 and 0.7 give 1.2, which is returned as 1.
    const CountTails tails = hypergeometric_tails(cells);
    return std::min(2.0 * std::min(tails.upper + tails.at, tails.lower), 1.0);
}

}  // namespace

// Goes over the table twice: by rows to check the counts and sum them, then by columns to get the
// expected counts and both statistics. A 2 by 2 table then has chi replaced by a corrected value,
// and when its total is at most 40 the probability comes from the exact test instead of
// chi-square.
void g11aac(Integer nrow, Integer ncol, const Integer nobst[], Integer tdt, double expt[], double chist[], double* prob,
            double* chi, double* g, double* df, XelError* fail)
{
    const xel::Report report("g11aac", fail);
    if (!report.at_least("nrow", nrow, 2) || !report.at_least("ncol", ncol, 2) ||
        !report.spans("tdt", tdt, "ncol", ncol))
        return;
    // The wider type keeps i * step + j from being worked out in Integer.
    const std::ptrdiff_t step = tdt;
    double total = 0.0;
    for (std::ptrdiff_t i = 0; i < nrow; ++i) {
        double row = 0.0;
        for (std::ptrdiff_t j = 0; j < ncol; ++j) {
            const Integer count = nobst[i * step + j];
            if (count < 0) return report.error<XE_2D_INT_ARR_ELEM>("nobst", i, j, count, ">= 0");
            row += count;
        }
        expt[i * step + ncol - 1] = row;  // until that cell's own value takes the place
        total += row;
    }
    // With no counts at all, the division by total below would be 0 / 0.
    if (total == 0.0) return report.error<XE_2D_INT_ARR_ELEMS>("nobst", "0", "> 0");

    *chi = *g = 0.0;
    bool low = false;
    // Columns must run from left to right, because the last column of expt holds the row sums
    // until its own turn.
    for (std::ptrdiff_t j = 0; j < ncol; ++j) {
        double column = 0.0;
        for (std::ptrdiff_t i = 0; i < nrow; ++i) column += nobst[i * step + j];
        for (std::ptrdiff_t i = 0; i < nrow; ++i) {
            // Reads the row sum before the next assignment may overwrite it. A column sum of 30, a
            // row sum of 20 and a total of 60 give an expected count of 10.
            const double observed = nobst[i * step + j], expected = column * expt[i * step + ncol - 1] / total;
            const double excess = observed - expected;
            expt[i * step + j] = expected;
            // An empty row or column has expected counts of 0, and such cells add nothing instead
            // of dividing by zero.
            chist[i * step + j] = expected > 0.0 ? excess * excess / expected : 0.0;
            *chi += chist[i * step + j];
            // The excesses sum to 0, and without them every term is positive.
            if (expected > 0.0) *g += 2.0 * (observed > 0.0 ? divergence(observed, expected, excess) : expected);
            low = low || expected <= 0.5;
        }
    }
    *df = (nrow - 1.0) * (ncol - 1.0);
    if (nrow == 2 && ncol == 2) {
        const double a = nobst[0], b = nobst[1], c = nobst[step], d = nobst[step + 1];
        // An empty row or column would make the divisor below zero.
        if (std::min({a + b, c + d, a + c, b + d}) == 0.0) return report.error<XE_TABLE_DEGENERATE>();
        // The continuity correction, which stops at 0 rather than going negative. For 10, 5, 5, 10
        // the difference is 75, the total 30 and the distance 60, so chi is about 2.13. The value
        // in g is left uncorrected.
        const double distance = std::max(std::fabs(a * d - b * c) - 0.5 * total, 0.0);
        *chi = total / ((a + b) * (c + d)) * (distance * distance / ((a + c) * (b + d)));
        // Returns before the warning about low expected counts, which matters only to the
        // chi-square approximation.
        if (total <= 40.0) {
            *prob = exact_probability({a, b, c, d});
            return report.success();
        }
    }
    *prob = chi_square_tails(*chi, *df).upper;
    // A warning in effect: every output has been set by now.
    if (low) return report.error<XE_LOW_EXPECTED_FREQ>();
    report.success();
}
