// c06ecw: all passes of the complex transform of one sequence.
#include "fourier/in_place.hpp"
#include "xel/internal/c06.h"

void c06ecw(double x[], double y[], Integer n, const Integer pass_factors[])
{
    xel::fourier::complex_passes(n, x, y, pass_factors);
}
