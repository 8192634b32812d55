// g08edc: randomness by gaps.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Counts the gaps between values that fall in the interval from lower to upper, sorts them into
// max_gap classes and compares these with the counts expected for a random sample.
void g08edc(Integer n, const double x[], Integer num_gaps, Integer max_gap, double lower, double upper, double length,
            double* chi, double* df, double* prob, XelError* fail)
{
    const xel::Report report("g08edc", fail);
    if (!report.at_least("n", n, 1)) return;
    if (num_gaps > n) return report.error<XE_2_INT_ARG_GT>("num_gaps", num_gaps, "n", n, "num_gaps", "n");
    if (max_gap <= 1 || max_gap > n) return report.error<XE_INT_2>("max_gap", max_gap, "n", n, "1 <= max_gap <= n");
    if (!report.above("length", length, 0.0, "0.0")) return;
    // This test and the next are negated so that a NaN limit is refused too.
    if (!(lower < upper)) return report.error<XE_2_REAL_ARG_GE>("lower", lower, "upper", upper, "lower", "upper");
    if (!(upper - lower < length))
        return report.error<XE_3_REAL_ARG_CONS>("lower", lower, "upper", upper, "length", length,
                                                "upper - lower < length");
    double* expected;
    Integer* counts;
    const xel::WorkArrays memory(xel::array(expected, max_gap), xel::array(counts, max_gap));
    if (!memory) return report.out_of_memory();
    // The counter adds to what is there, so the classes must start at zero.
    std::fill_n(counts, max_gap, 0);
    Integer gaps = 0;
    GapCounter counter;
    counter.count(n, x, lower, upper, num_gaps, max_gap, gaps, counts);
    if (gaps == 0) return report.error<XE_G08ED_GAPS_ZERO>();
    // The chance to hit the interval is its share of length: 0.2 to 0.7 with length 1.0 gives 0.5.
    expect_gaps(gaps, (upper - lower) / length, max_gap, expected);
    const FrequencyComparison comparison = compare_frequencies(max_gap, counts, expected, nullptr);
    *chi = counter.unordered ? std::nan("") : comparison.chi_square;
    // A class with expected count zero ends the test with chi written, but before df and prob are.
    if (comparison.impossible != 0) return report.error<XE_G08ED_FREQ_ZERO>();
    *df = max_gap - 1.0;
    *prob = chi_square_probability(*chi, *df);
    // Rare classes take precedence over a shortfall of gaps, so the latter is reported only if no
    // class is rare. Results are set in either case.
    report.conclude(comparison.rare != 0 ? XE_G08ED_FREQ_LT_ONE : gaps < num_gaps ? XE_G08ED_GAPS : XE_NOERROR);
}
