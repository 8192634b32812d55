// c06gcc: conjugates a complex sequence.
#include "frame/report.hpp"
#include "xel/c06.h"

// Takes only the imaginary parts, because conjugation leaves the real parts as they are.
void c06gcc(Integer n, double y[], XelError* fail)
{
    const xel::Report report("c06gcc", fail);
    if (!report.at_least("n", n, 1)) return;
    for (Integer j = 0; j < n; ++j) y[j] = -y[j];
    report.success();
}
