// f06qtf_f: applies rotations to one side of a column-major triangular matrix and restores it from the other.
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/qr_updates.hpp"
#include "xel/internal/f06.h"

void f06qtf_f(const char* side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[], Integer lda,
              Integer)
{
    const xel::TriangularFactor<double> r({a, 1, lda}, n, k1, k2);
    if (!r.valid()) return;

    const SideOption from = xel::side_letter(side);
    if (from == LeftSide) xel::rotate_triangle_rows(r, c, s, xel::Rotations::generated);
    else if (from == RightSide) xel::rotate_triangle_columns(r, c, s, xel::Rotations::given);
}
