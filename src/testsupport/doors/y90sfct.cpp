// y90sfc: brings a band matrix from storage by rows to column-major storage.
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

void y90sfc(Integer m, Integer n, Integer kl, Integer ku, const double a[], Integer tda, double b[], Integer ldb)
{
    using namespace xel::testsupport;
    const auto from = band_by_rows(a, tda, kl);
    const auto to = band_by_columns(b, ldb, ku);
    for_each_in_band({.rows = m, .columns = n, .below = kl, .above = ku},
                     [&](std::ptrdiff_t i, std::ptrdiff_t j) { to(i, j) = from(i, j); });
}
