// g01alc: median, hinges and range.
#include "frame/number_sort.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/summaries.hpp"
#include "xel/g01.h"

// Sorts a copy of x and derives the five numbers from it, for at least five values.
void g01alc(Integer n, const double x[], double res[], XelError* fail)
{
    const xel::Report report("g01alc", fail);
    if (!report.at_least("n", n, 5)) return;
    // x is read-only, so the sorting needs its own storage.
    const xel::Workspace<double> sorted(n);
    if (!sorted) return report.out_of_memory();
    std::copy_n(x, n, sorted.data());
    xel::sort_doubles(sorted, sorted + n);
    xel::stats::five_numbers(n, sorted, res);
    report.success();
}
