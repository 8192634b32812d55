// g08ecc: randomness by triplets.
#include <cmath>
#include <cstdint>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Counts triplets of successive values in max_count cubed cells and compares the counts with equal
// expected ones. The values are checked beforehand, so the result of visit is not needed.
void g08ecc(Integer n, const double x[], Integer max_count, double* chi, double* df, double* prob, XelError* fail)
{
    const xel::Report report("g08ecc", fail);
    if (!report.at_least("n", n, 3) || !report.above("max_count", max_count, 1)) return;
    for (Integer i = 0; i < n; ++i)
        if (!Cells::has_place(x[i])) return report.error<XE_REAL_ARRAY_CONS>("x", i, x[i], "0.0 <= x[i] <= 1.0");
    std::int64_t square = 0, cells = 0;
    // Both products are checked, since cell numbers run up to cells - 1; a table too large to
    // number is reported as lack of memory.
    if (__builtin_mul_overflow(max_count, max_count, &square) || __builtin_mul_overflow(square, max_count, &cells))
        return report.out_of_memory();
    // One or two values left at the end make no triplet: n = 11 gives 3.
    const std::ptrdiff_t triplets = n / 3;
    const double statistic = unevenness_of_cells(cells, triplets, [&](auto found) {
        TripletCounter().visit(n, x, {max_count}, [&](std::int64_t i, std::int64_t j, std::int64_t k) {
            // With max_count = 3 the cell (1, 2, 1) gets the number 1 + 3 * 2 + 9 * 1 = 16 of 0 to
            // 26.
            found(i + max_count * j + square * k);
        });
    });
    if (std::isnan(statistic)) return report.out_of_memory();
    *chi = statistic;
    *df = static_cast<double>(cells - 1);
    *prob = chi_square_probability(*chi, *df);
    report.conclude(triplets <= 5.0 * static_cast<double>(cells) ? XE_G08EC_CELL : XE_NOERROR);
}
