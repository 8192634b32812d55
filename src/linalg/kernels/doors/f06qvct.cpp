// f06qvc: applies a sequence of rotations to an upper triangular matrix, which becomes upper Hessenberg.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

void f06qvc(SideOption side, Integer n, Integer k1, Integer k2, const double c[], double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) {
        for (std::ptrdiff_t k = r.last - 1; k >= r.first; --k) {
            const xel::Rotation<double> rotation{c[k], s[k]};
            xel::turn_rows(r, k, rotation);
            s[k] = -rotation.s * r(k, k);
            r(k, k) *= rotation.c;
        }
    } else if (side == RightSide) {
        xel::columns_to_hessenberg(r, c, s, true);
    }
}
