// c02akf_f: c02akc with a failure indicator.
#include "roots/companion_zeros.hpp"
#include "xel/internal/c02.h"

using namespace xel::roots;

// The cubic is u z^3 + r z^2 + s z + t; a fault is reported under its own number, 1 to 3.
void c02akf_f(double u, double r, double s, double t, double zeror[3], double zeroi[3], double errest[3],
              Integer* ifail)
{
    const xel::IfailReport report("C02AKF", ifail);
    report_companion_fault(report, find_companion_zeros<3>({u, r, s, t}, {zeror, zeroi, errest}), 'U');
}
