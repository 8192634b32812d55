// a02acf: the quotient of two pairs of reals.
#include "frame/complex.hpp"
#include "xel/internal/a02.h"

void a02acf(double ar, double ai, double br, double bi, double* cr, double* ci)
{
    const Complex quotient = Complex{ar, ai} / Complex{br, bi};
    *cr = quotient.re;
    *ci = quotient.im;
}
