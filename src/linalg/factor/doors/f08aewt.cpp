// f08aew, f08aew_f: apply a reflector to a matrix.
#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f08.h"

// Applies one reflector to c in place; rows of c are ldc apart here, columns are in f08aew_f.
void f08aew(SideOption side, Integer m, Integer n, const double v[], Integer incv, double tau, double c[], Integer ldc,
            double[])
{
    // The reflector's length follows the side: for a 4 by 3 matrix, v has 4 elements on the left
    // and 3 on the right.
    xel::apply_reflector<double>(side, m, n, {v, side == LeftSide ? m : n, incv}, tau, {c, ldc});
}

void f08aew_f(const char* side, Integer m, Integer n, const double v[], Integer incv, double tau, double c[],
              Integer ldc, double[], Integer)
{
    const SideOption option = xel::side_letter(side);
    xel::apply_reflector<double>(option, m, n, {v, option == LeftSide ? m : n, incv}, tau, {c, 1, ldc});
}
