// f06qrc: takes an upper Hessenberg matrix to triangular form by a sequence of rotations.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

void f06qrc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) {
        for (std::ptrdiff_t k = r.first; k < r.last; ++k) {
            const xel::Rotation<double> rotation = xel::store(xel::annihilate(r(k, k), s[k]), c[k], s[k]);
            if (!xel::is_identity(rotation)) xel::turn_rows(r, k, rotation);
        }
    } else if (side == RightSide) {
        xel::columns_from_hessenberg(r, c, s);
    }
}
