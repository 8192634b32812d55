// y90sdc: a norm of a band matrix.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

double y90sdc(char norm, char kind, Integer m, Integer n, Integer kl, Integer ku, const double a[], Integer tda)
{
    using namespace xel::testsupport;
    const Band band = Band::of_kind(kind, m, n, kl, ku);
    return band_norm(norm, band, band_by_rows(a, tda, band.below));
}
