// f06qzz: applies column rotations to a reverse triangular matrix, or restores its form by new ones.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/internal/f06.h"

void f06qzz(const char* job, Integer n, Integer k1, Integer k2, double c[], double s[], double a[], Integer tda)
{
    if (n < 1) return;
    // Read from its last row up, a reverse triangular matrix is an upper triangular one.
    const std::ptrdiff_t stride = tda;
    const xel::TriangularFactor<double> r({a + (n - 1) * stride, -stride}, n, k1, k2);
    if (!r.valid()) return;

    const int letter = *job | 0x20;
    if (letter == 'c') xel::columns_to_hessenberg(r, c, s, false);
    else if (letter == 'r') xel::columns_from_hessenberg(r, c, s);
}
