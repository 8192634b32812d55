// y90src: a norm of a symmetric matrix in envelope storage.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

double y90src(char norm, Integer n, const Integer ip[], const double al[], double work[])
{
    return xel::testsupport::envelope_norm(norm, {n, ip, al}, work);
}
