// c02akc: finds the zeros of a real cubic, with error estimates.
#include "roots/companion_zeros.hpp"
#include "xel/c02.h"

using namespace xel::roots;

void c02akc(double u, double r, double s, double t, double zeror[3], double zeroi[3], double errest[3], XelError* fail)
{
    const xel::Report report("c02akc", fail);
    report_companion_fault(report, find_companion_zeros<3>({u, r, s, t}, {zeror, zeroi, errest}), 'u');
}
