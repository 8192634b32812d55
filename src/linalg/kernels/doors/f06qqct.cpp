// f06qqc: adds a row to a QR factorisation: the triangular factor of R above the row alpha x'.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

void f06qqc(Integer n, double alpha, double x[], Integer incx, double a[], Integer tda, double c[], double s[])
{
    if (n < 1 || alpha == 0.0) return;

    const xel::TriangularFactor<double> r({a, tda}, n, 1, n);
    const auto row = [=](std::ptrdiff_t k) -> xel::Strided<double> { return {x + k * incx, incx}; };
    xel::walk(n, row(0), [=](double& element) { element *= alpha; });
    for (std::ptrdiff_t k = 0; k < n; ++k) {
        const xel::Rotation<double> rotation = xel::store(xel::annihilate(r(k, k), row(k)[0]), c[k], s[k]);
        if (k + 1 < n) xel::turn(n - 1 - k, rotation, r.row(k, k + 1), row(k + 1));
    }
}
