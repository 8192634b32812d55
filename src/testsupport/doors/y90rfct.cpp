// y90rfc: a random real triangular matrix.
#include "testsupport/random_triangles.hpp"
#include "xel/y90.h"

void y90rfc(Integer intflag, char uplo, Integer m, Integer n, double a[], Integer tda, const double rdiag[],
            const double roff[], double* det, Integer* dete, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    draw_triangle(same_letter(uplo, 'L'), intflag == 1, m, n, {a, tda}, rdiag, roff, dist, seed);
    ScaledProduct<double> product{0.0, 0};
    if (m == n) product = scaled_product<double>(n, {a, std::ptrdiff_t{tda} + 1});
    *det = product.x;
    *dete = product.exponent;
}
