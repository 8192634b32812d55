// y90rec: a random symmetric band matrix with given eigenvalues.
#include "testsupport/random_bands.hpp"
#include "xel/y90.h"

void y90rec(char uplo, Integer n, Integer k, Integer seed[], const double d[], double a[], Integer tda)
{
    using namespace xel::testsupport;
    const bool upper = xel::same_letter(uplo, 'U');
    const auto band = band_by_diagonals(a, tda, upper ? k : 0);
    spread_eigenvalues(n, k, d, upper ? band.transposed() : band, seed);
}
