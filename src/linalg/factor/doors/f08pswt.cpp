// f08psw: multiplies a matrix by a complex reflector.
#include "linalg/factor/reflectors.hpp"
#include "xel/internal/f08.h"

void f08psw(const char* side, Integer m, Integer n, const Complex v[], const Complex* tau, Complex c[], Integer ldc,
            Complex[])
{
    xel::apply_reflector<Complex>((*side | 0x20) == 'l' ? LeftSide : RightSide, m, n, v, *tau, {c, ldc});
}
