// y90rfc: a random real triangular matrix.
#include "testsupport/random_triangles.hpp"
#include "xel/y90.h"

// Draws the triangle first, then takes det and dete from its diagonal.
void y90rfc(Integer intflag, char uplo, Integer m, Integer n, double a[], Integer tda, const double rdiag[],
            const double roff[], double* det, Integer* dete, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    draw_triangle(xel::same_letter(uplo, 'L'), {rdiag, roff, dist, intflag == 1}, m, n, {a, tda}, seed);
    // A step of tda + 1 walks down the diagonal: with tda 4 it visits a[0], a[5], a[10].
    scaled_product<double>(m == n, n, {a, std::ptrdiff_t{tda} + 1}).store(det, dete);
}
