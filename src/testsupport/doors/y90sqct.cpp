// y90sqc: L diag(d) L' in envelope storage.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

void y90sqc(Integer n, const Integer ip[], const double al[], const double d[], double out[])
{
    xel::testsupport::multiply_envelope({n, ip, al}, d, {n, ip, out});
}
