// y90sec: multiplies the triangular factors of a band matrix.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

// Clears c, then multiplies the lower and upper band factors into it, all stored by rows.
void y90sec(Integer m, Integer, Integer n, Integer kl, Integer ku, const double lo[], Integer tdl, const double up[],
            Integer tdu, double c[], Integer tdc)
{
    using namespace xel::testsupport;
    xel::for_each_element(m, kl + ku + 1, xel::MatrixView<double>{c, tdc}, [](double& x) { x = 0.0; });
    // up has nothing below its diagonal, so its offset is 0, while lo and c use kl.
    multiply_band_factors({.rows = m, .columns = n, .below = kl, .above = ku}, band_by_rows(lo, tdl, kl),
                          band_by_rows(up, tdu, 0), band_by_rows(c, tdc, kl));
}
