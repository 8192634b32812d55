// g08ebc: randomness by pairs.
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Checks the values first, so the walk over the pairs meets none without a cell and its result can
// be dropped. A pair is two values lag apart within a block of 2 * lag, so no value is used twice.
void g08ebc(Integer n, const double x[], Integer max_count, Integer lag, double* chi, double* df, double* prob,
            XelError* fail)
{
    const xel::Report report("g08ebc", fail);
    if (!report.at_least("n", n, 2)) return;
    if (lag < 1 || lag >= n) return report.error<XE_INT_2>("lag", lag, "n", n, "1 <= lag < n");
    if (!report.above("max_count", max_count, 1)) return;
    for (Integer i = 0; i < n; ++i)
        if (!Cells::has_place(x[i]))
            return report.error<XE_REAL_ARRAY_CONS>("x", i, x[i], "0.0 <= x[i] <= 1.0, for i=0,1,...,n-1.");
    const xel::Workspace<double> first_half(lag);
    if (!first_half) return report.out_of_memory();
    std::int64_t cells = 0;
    if (__builtin_mul_overflow(max_count, max_count, &cells)) return report.out_of_memory();
    const std::int64_t block = 2 * std::int64_t{lag};
    // The number of pairs, found without a walk. For n = 11 and lag = 3 one block of 6 gives 3
    // pairs and the 5 values left over give 5 - 3 = 2, together 5.
    const auto pairs = static_cast<std::ptrdiff_t>(n / block * lag + std::max<std::int64_t>(n % block - lag, 0));
    const double statistic = unevenness_of_cells(cells, pairs, [&](auto found) {
        // A fresh counter makes a walk independent of an earlier one. With max_count = 4 the cell
        // (3, 2) gets the number 3 + 4 * 2 = 11.
        PairCounter().visit(n, x, {max_count}, lag, first_half,
                            [&](std::int64_t i, std::int64_t j) { found(i + max_count * j); });
    });
    if (std::isnan(statistic)) return report.out_of_memory();
    *chi = statistic;
    *df = static_cast<double>(cells - 1);
    *prob = chi_square_probability(*chi, *df);
    // An expected count of at most 5 is reported with the results already set: 16 cells do so at
    // 80 pairs, but not at 81.
    report.conclude(pairs <= 5.0 * static_cast<double>(cells) ? XE_G08EB_CELL : XE_NOERROR);
}
