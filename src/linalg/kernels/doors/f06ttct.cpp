// f06ttc: applies rotations to one side of a complex triangular matrix and restores it from the other side.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

void f06ttc(SideOption side, Integer n, Integer k1, Integer k2, double c[], Complex s[], Complex a[], Integer tda)
{
    const xel::TriangularFactor<Complex> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) xel::rotate_triangle_rows(r, c, s, xel::Rotations::generated);
    else if (side == RightSide) xel::rotate_triangle_columns(r, c, s, xel::Rotations::given);
}
