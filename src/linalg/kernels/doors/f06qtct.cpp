// f06qtc: applies rotations to one side of a real triangular matrix and restores it from the other side.
#include "linalg/kernels/qr_updates.hpp"
#include "xel/f06.h"

void f06qtc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[], Integer tda)
{
    const xel::TriangularFactor<double> r({a, tda}, n, k1, k2);
    if (!r.valid()) return;

    if (side == LeftSide) xel::rotate_triangle_rows(r, c, s, xel::Rotations::given);
    else if (side == RightSide) xel::rotate_triangle_columns(r, c, s, xel::Rotations::generated);
}
