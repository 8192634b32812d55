// y90rbf: a random band matrix with given singular values, column-major.
#include "testsupport/random_bands.hpp"
#include "xel/internal/y90.h"

void y90rbf(Integer m, Integer n, Integer kl, Integer ku, Integer seed[], const double d[], double a[], Integer lda)
{
    using namespace xel::testsupport;
    spread_singular_values({.rows = m, .columns = n, .below = kl, .above = ku}, d, band_by_columns(a, lda, ku), seed);
}
