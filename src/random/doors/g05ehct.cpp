// g05ehc: permutes an integer vector at random.
#include "frame/report.hpp"
#include "random/shuffle.hpp"
#include "xel/g05.h"

void g05ehc(Integer index[], Integer n, XelError* fail)
{
    if (!xel::Report("G05EHC", fail).at_least("n", n, 1)) return;

    xel::random::shuffle(xel::random::this_thread_generator(), index, n);
    xel::Report("g05ehc", fail).success();
}
