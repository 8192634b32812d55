// y90scc: multiplies a band matrix by a full one.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

void y90scc(char kind, Integer m, Integer n, Integer p, Integer kl, Integer ku, const double a[], Integer tda,
            const double b[], Integer tdb, double c[], Integer tdc)
{
    using namespace xel::testsupport;
    const Band band = Band::of_kind(kind, m, n, kl, ku);
    multiply_band(band, band_by_rows(a, tda, band.below), p, {b, tdb}, {c, tdc});
}
