// y90cfc: a random complex triangular matrix.
#include "testsupport/random_triangles.hpp"
#include "xel/y90.h"

// Draws the triangle into a first, since the product stored in det and detexp is then taken from
// its diagonal.
void y90cfc(Integer type, char uplo, Integer m, Integer n, Complex a[], Integer tda, const Complex drange[],
            const Complex orange[], Complex* det, Integer* detexp, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    draw_triangle(xel::same_letter(uplo, 'L'), ComplexTriangleKind::of_type(type), m, n, {a, tda}, drange, orange, dist,
                  seed);
    // A step of tda + 1 walks the diagonal: tda = 5 visits a[0], a[6], a[12].
    scaled_product<Complex>(m == n, n, {a, std::ptrdiff_t{tda} + 1}).store(det, detexp);
}
