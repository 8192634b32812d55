// c02alf_f: c02alc with a failure indicator.
#include "roots/companion_zeros.hpp"
#include "xel/internal/c02.h"

using namespace xel::roots;

// Only the leading coefficient e must not be 0; a constant term d of 0 just puts a zero at the
// origin.
void c02alf_f(double e, double a, double b, double c, double d, double zeror[4], double zeroi[4], double errest[4],
              Integer* ifail)
{
    const xel::IfailReport report("C02ALF", ifail);
    report_companion_fault(report, find_companion_zeros<4>({e, a, b, c, d}, {zeror, zeroi, errest}), 'E');
}
