// c02alc: finds the zeros of a real quartic, with error estimates.
#include "roots/companion_zeros.hpp"
#include "xel/c02.h"

using namespace xel::roots;

void c02alc(double e, double a, double b, double c, double d, double zeror[4], double zeroi[4], double errest[4],
            XelError* fail)
{
    const xel::Report report("c02alc", fail);
    report_companion_fault(report, find_companion_zeros<4>({e, a, b, c, d}, {zeror, zeroi, errest}), 'e');
}
