// y90rbc: a random band matrix with given singular values.
#include "testsupport/random_bands.hpp"
#include "xel/y90.h"

void y90rbc(Integer m, Integer n, Integer kl, Integer ku, Integer seed[], const double d[], double a[], Integer tda)
{
    using namespace xel::testsupport;
    spread_singular_values({.rows = m, .columns = n, .below = kl, .above = ku}, d, band_by_diagonals(a, tda, ku), seed);
}
