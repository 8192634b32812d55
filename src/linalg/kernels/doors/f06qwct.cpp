// f06qwc: applies a sequence of rotations to an upper triangular matrix, which grows a row or column spike.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

// Turns rows or columns of the upper triangle by the given rotations and keeps the elements that
// would fall below the diagonal in s, in place of the sines read from it. From the left the
// rotations run from the last plane down to the first, from the right upwards. An invalid range
// k1, k2 or size leaves everything as it was.
void f06qwc(SideOption side, Integer n, Integer k1, Integer k2, const double c[], double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) {
        for (std::ptrdiff_t k = r.last - 1; k >= r.first; --k) {
            const xel::Rotation<double> rotation{c[k], s[k]};
            if (xel::is_identity(rotation)) continue;
            xel::turn_row_spike(r, k, rotation, s);
            // Takes the diagonal before the next line scales it: with c = 0.6, s = 0.8 and a
            // diagonal of 5, s[k] becomes -4 and the diagonal 3.
            s[k] = -rotation.s * r(k, k);
            r(k, k) *= rotation.c;
        }
    } else if (side == RightSide) {
        // The rows above the spike, then those that it grows in.
        xel::rotate_columns(xel::RotationSequence<double>{.pivot = TopPivot,
                                                          .direction = ForwardSequence,
                                                          .k1 = k1,
                                                          .k2 = k2,
                                                          .c = c,
                                                          .s = s,
                                                          .skip_identities = false},
                            k1, n, a, tda);
        // The call above must come first, since it reads the sines that this loop overwrites one
        // by one.
        for (std::ptrdiff_t k = r.first; k < r.last; ++k) {
            const xel::Rotation<double> rotation{c[k], s[k]};
            xel::turn_column_spike(r, k, rotation, s);
            s[k] = rotation.s * r(k + 1, k + 1);
            r(k + 1, k + 1) *= rotation.c;
        }
    }
}
