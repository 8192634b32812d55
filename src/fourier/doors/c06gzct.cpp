// c06gzc: makes the trigonometric table for sequences of length n.
#include "fourier/roots.hpp"
#include "frame/report.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

void c06gzc(Integer n, double trig[], XelError* fail)
{
    const xel::Report report("c06gzc", fail);
    if (!report.at_least("n", n, 1)) return;

    fill_table(n, table_factors(n), trig, [&](std::int64_t e) { return root_of_unity(e, n); });
    trig[n - 1] = trig[2 * std::ptrdiff_t{n} - 1] = n;
    report.success();
}
