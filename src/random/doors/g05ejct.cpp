// g05ejc: a random sample of a vector's elements, in their order.
#include "frame/report.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05ejc(const Integer ia[], Integer n, Integer iz[], Integer m, XelError* fail)
{
    const xel::Report report("g05ejc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, 1) || !report.at_most("m", m, "n", n)) return;

    Generator& generator = this_thread_generator();
    double wanted = m;
    for (Integer i = 0; i < n; ++i) {
        const double left = n - i;
        // Takes an element with probability wanted / left. For m = 2 of n = 3 the first has 2/3;
        // if it is skipped, wanted equals left and both others are taken, so the sample is filled.
        if (generator.next() * left <= wanted) {
            *iz++ = ia[i];
            --wanted;
        }
    }
    report.success();
}
