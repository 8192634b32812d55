// f08asw: applies a complex reflector to a matrix.
#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f08.h"

// Applies one reflector to a row-major c in place; v has m elements from the left and n from the
// right, and tau comes by pointer.
void f08asw(const char* side, Integer m, Integer n, const Complex v[], Integer incv, const Complex* tau, Complex c[],
            Integer ldc, Complex[])
{
    const SideOption option = xel::side_letter(side);
    xel::apply_reflector<Complex>(option, m, n, {v, option == LeftSide ? m : n, incv}, *tau, {c, ldc});
}
