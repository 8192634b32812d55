// g05ehc: permutes an integer vector at random.
#include <algorithm>

#include "frame/report.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05ehc(Integer index[], Integer n, XelError* fail)
{
    if (!xel::Report("G05EHC", fail).at_least("n", n, 1)) return;

    Generator& generator = this_thread_generator();
    for (Integer i = 1; i < n; ++i) {
        const double choices = i + 1.0;
        const Integer k = std::min(i, static_cast<Integer>(choices * generator.next()));
        std::swap(index[k], index[i]);
    }
    xel::Report("g05ehc", fail).success();
}
