// y90sbc: brings a band matrix from storage by diagonals to storage by rows, or back.
#include "frame/letters.hpp"
#include "testsupport/band_tools.hpp"
#include "xel/y90.h"

// Copies a band between two storage layouts through a pair of accessors that share the same (i, j)
// indexing.
void y90sbc(char dir, char kind, Integer m, Integer n, Integer kl, Integer ku, const double a[], Integer tda,
            double b[], Integer tdb)
{
    using namespace xel::testsupport;
    const Band band = Band::of_kind(kind, m, n, kl, ku);
    const bool to_rows = xel::same_letter(dir, 'D');
    const auto from = to_rows ? band_by_diagonals(a, tda, band.above) : band_by_rows(a, tda, band.below);
    const auto to = to_rows ? band_by_rows(b, tdb, band.below) : band_by_diagonals(b, tdb, band.above);
    // Clears the whole target first, since corners outside the matrix are not copied: order 5 and
    // width 3 clear 5 by 3 by rows, 3 by 5 by diagonals. So a and b must not overlap.
    xel::for_each_element(to_rows ? m : band.width(), to_rows ? band.width() : n, xel::MatrixView<double>{b, tdb},
                          [](double& x) { x = 0.0; });
    for_each_in_band(band, [&](std::ptrdiff_t i, std::ptrdiff_t j) { to(i, j) = from(i, j); });
}
