// f06qsc: takes a row or column spike of an upper triangular matrix away by a sequence of rotations.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

// Removes the spike held in s one element at a time, storing the cosine of each rotation in c and
// its sine over the spike element just removed. From the left the rotations run forwards through
// the range, from the right backwards. A range that isn't valid leaves the matrix, c and s as they
// were.
void f06qsc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) {
        for (std::ptrdiff_t k = r.first; k < r.last; ++k) {
            const xel::Rotation<double> rotation = xel::store(xel::annihilate(r(k, k), s[k]), c[k], s[k]);
            // An identity would change neither the row nor the rest of the spike.
            if (!xel::is_identity(rotation)) xel::turn_row_spike(r, k, rotation, s);
        }
    } else if (side == RightSide) {
        for (std::ptrdiff_t k = r.last - 1; k >= r.first; --k) {
            const xel::Rotation<double> rotation = xel::store(xel::annihilate_by_columns(r, k, s[k]), c[k], s[k]);
            xel::turn_column_spike(r, k, rotation, s);
        }
        // This call has to follow the loop, since it needs all the cosines and sines.
        xel::rotate_columns(xel::RotationSequence<double>{.pivot = TopPivot,
                                                          .direction = BackwardSequence,
                                                          .k1 = k1,
                                                          .k2 = k2,
                                                          .c = c,
                                                          .s = s,
                                                          .skip_identities = false},
                            k1, n, a, tda);
    }
}
